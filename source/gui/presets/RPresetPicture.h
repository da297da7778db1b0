#pragma once

#include <functional>
#include <optional>

#include "gui/controls/RContentData.h"

class RControl;
class RXMLItem;

// Makes a picture of a preset for lists where a picture says more than a name, such as a colour or a curve.
// Such presets have no names, and users aren't asked for one. An empty picture leaves out a preset that
// doesn't fit what is being edited.
//
// If the picture is a mask, it gets the text colour of the list. `list` gives access to the style, and so to
// its size.
using RPresetPicture = std::function<RContentImage(const RXMLItem& settings, const RControl& list)>;

// Returns what a list shows for a preset from the preset file: its picture, or its name if `picture` is null.
// Returns empty content if the preset has neither.
RContentDataRef RMakePresetContent(const RXMLItem& preset, const RPresetPicture& picture,
                                   const RControl& list);

// Asks for the name of a new preset, until the user enters one. Suggests a name with the number after
// `presetCount`. Returns nothing if the user cancels.
std::optional<RString> RAskPresetName(RControl& owner, int32_t presetCount);
