#pragma once

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "editor/modulators/RModulatorPages.h"
#include "presets/RPresetManager.h"

// Edits one modulator. The left side sets how it moves, with a page for each mode. The right side has the
// parameters that it moves.
class RModulatorWindow final : public RWindow {
public:
    RModulatorWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& editedPlugin, int32_t index);

    static RString GetTitle(int32_t index);

private:
    void RefreshOwnedWindows();
    void AddCaptionButtons();
    void AddModes();
    void AddTargets();

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    RModulation& modulation = plugin.GetModulation();
    RLFO& modulator;
    const RParameterRows rows;
    RModulatorPages pages;
    RPresetManager presets;
    RRandomizer randomizer;
};
