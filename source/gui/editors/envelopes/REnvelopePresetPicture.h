#pragma once

#include "gui/controls/RContentData.h"

class RControl;
class RXMLItem;
struct REnvelope;

// Returns true if a preset was made for the ranges of the edited envelope. Other ranges would cut off its
// curve.
bool RHasRangesOf(const RXMLItem& settings, const REnvelope& envelope);

// Makes a picture of a preset's curve for a list.
RContentImage RMakeEnvelopePresetPicture(const RXMLItem& settings, const REnvelope& envelope,
                                         const RControl& list);
