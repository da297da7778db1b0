#pragma once

#include <functional>
#include <optional>

#include "gui/controls/RContentData.h"

class RControl;
class RXMLItem;

// Shows a preset in lists where a picture says more than a name: a color, a curve. Such presets have no
// names, and nobody is asked for one. Their manager knows which of them fit what is edited.
//
// A mask has the color of the list's texts. `list` tells the size of the style.
using RPresetPicture = std::function<RContentImage(const RXMLItem& settings, const RControl& list)>;

// What a list shows for a preset, as it stands in its file: the picture, or its name without one. Empty when
// it has none.
RContentDataRef RMakePresetContent(const RXMLItem& preset, const RPresetPicture& picture,
                                   const RControl& list);

// Asks for the name of a new preset beside so many others, until there is one. It begins with what the user
// has typed before, if he has. Nothing: he has thought better of it.
std::optional<RString> RAskPresetName(RControl& owner, int32_t presetCount, const RString& typed = {});
