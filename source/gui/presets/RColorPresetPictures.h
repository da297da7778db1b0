#pragma once

#include "gui/controls/RContentData.h"

class RControl;
class RXMLItem;

// Make pictures of presets that consist of colours: of a single one, or of a style, which is shown by its
// four main colours.
RContentImage RMakeColorPresetPicture(const RXMLItem& settings, const RControl& list);
RContentImage RMakeStylePresetPicture(const RXMLItem& settings, const RControl& list);
