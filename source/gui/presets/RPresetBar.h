#pragma once

#include "gui/forms/RRows.h"
#include "gui/presets/RPresetPicture.h"

class RControl;
class RPlugin;
class RPluginParameters;
class RPresetManager;
struct RPluginParameter;

// How the presets of something stand in the caption of the window or panel that edits it.
struct RPresetBar {
    RPresetPicture picture = {};  // for presets without names
    bool hasRandom = false;       // a button that mixes them, too
    bool isCompact = false;       // only one button with an icon: none to step through them
    bool opensMenu = false;       // with the first of them, before one gets to their window
};

// Adds the buttons Presets, previous and next:
//
//     RAddPresetButtons(*this, plugin.GetPresets());
//     RAddPresetButtons(*this, colorPresets, {.picture = &MakeColorPicture});
//
// The presets live at least as long as the control. Its window is refreshed whenever one has been loaded.
// Gives the button Presets.
RRow RAddPresetButtons(RControl& captioned, RPresetManager& presets, const RPresetBar& bar = {});

// For one group of the parameters that a panel shows: an icon, and a button that mixes its presets.
void RAddGroupPresets(const RPluginParameters& panel, RPlugin& effect, const RPluginParameter& group,
                      const RString& name);

// Keeps a button disabled while there are no presets that it could mix.
void RDisableWithoutPresets(RControl& button, const RPresetManager& presets);

// What the button Presets does, for a menu that has it among others: opens their window. The one that the
// same owner has opened before closes, and so does this one when the owner or the presets go. Its caption
// says whose they are; without `whose`, that is what the caption around the owner names.
void RShowPresets(RControl& owner, RPresetManager& presets, const RPresetPicture& picture = {},
                  const RString& whose = {});
