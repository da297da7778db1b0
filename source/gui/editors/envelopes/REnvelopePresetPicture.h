#pragma once

#include "gui/controls/RContentData.h"

class RControl;
class RXMLItem;
struct REnvelope;

// The curve of a preset for lists. Empty when it was made for other ranges than those of the edited envelope.
RContentImage RMakeEnvelopePresetPicture(const RXMLItem& settings, const REnvelope& edited,
                                         const RControl& list);
