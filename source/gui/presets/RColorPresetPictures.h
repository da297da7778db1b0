#pragma once

#include "gui/controls/RContentData.h"

class RControl;
class RXMLItem;

// The pictures of presets that are colors: of a single one, and of a style, which has its main four.
RContentImage RMakeColorPresetPicture(const RXMLItem& settings, const RControl& list);
RContentImage RMakeStylePresetPicture(const RXMLItem& settings, const RControl& list);
