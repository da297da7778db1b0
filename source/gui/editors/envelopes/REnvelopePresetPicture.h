#pragma once

#include "gui/controls/RContentData.h"

class RControl;
class RXMLItem;
struct REnvelope;

// Makes a picture of a preset's curve for a list. It is empty if the preset was made for other ranges than
// those of the edited envelope.
RContentImage RMakeEnvelopePresetPicture(const RXMLItem& settings, const REnvelope& envelope,
                                         const RControl& list);
