#pragma once

#include "gui/controls/RContentData.h"

class RControl;
class RXMLItem;
struct REnvelope;

// Whether a preset was made for the ranges of the edited envelope. It would be cut in others.
bool RHasRangesOf(const RXMLItem& settings, const REnvelope& edited);

// The curve of such a preset for lists.
RContentImage RMakeEnvelopePresetPicture(const RXMLItem& settings, const REnvelope& edited,
                                         const RControl& list);
