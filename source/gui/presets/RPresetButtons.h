#pragma once

#include "gui/forms/RRows.h"
#include "gui/presets/RPresetPicture.h"

class RControl;
class RPlugin;
class RPluginParameters;
class RPresetManager;
struct RPluginParameter;

// Options for the preset buttons in the caption of a window or panel.
struct RPresetButtonOptions {
    RPresetPicture picture = {};  // shows presets that have no names
    bool hasRandom = false;       // adds a button that loads a random mixture of presets
    bool isCompact = false;       // a single button with an icon, without previous and next
    bool opensMenu = false;       // the button opens a menu first, which leads to the window
};

// Adds the buttons Presets, previous and next:
//
//     RAddPresetButtons(*this, plugin.GetPresets());
//     RAddPresetButtons(*this, colorPresets, {.picture = &MakeColorPicture});
//
// `presets` must outlive the control. The window is refreshed whenever a preset has been loaded. Returns the
// button Presets.
RRow RAddPresetButtons(RControl& captionedControl, RPresetManager& presets,
                       const RPresetButtonOptions& options = {});

// Adds presets to the caption of one parameter group in a panel: a button with an icon, and one for a random
// mixture.
void RAddGroupPresets(const RPluginParameters& panel, RPlugin& effect, const RPluginParameter& group,
                      const RString& name);

// Opens the preset window like the button Presets does, for use in menus. If the owner has opened one before,
// that one is closed. The window closes when the owner or `presets` is deleted.
void RShowPresets(RControl& owner, RPresetManager& presets, const RPresetPicture& picture = {});
