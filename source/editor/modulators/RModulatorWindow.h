#pragma once

#include <optional>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/modulators/RModulatorPages.h"
#include "presets/RPresetManager.h"

// Edits one modulator: at the left how it moves, with a page for each mode, and at the right what it moves.
class RModulatorWindow final : public RWindow {
public:
    RModulatorWindow(RControl* newOwner, RTalvoreAudioEffectPlugin& editedPlugin, int32_t index);
    ~RModulatorWindow() override;

    static RString GetTitle(int32_t index);

private:
    void RefreshOwnedWindows();
    void AddCaptionButtons();
    void AddModes();
    void AddTargets();
    void Randomize();

    RTalvoreAudioEffectPlugin& plugin;
    RModulation& modulation = plugin.GetModulation();
    RLFO& modulator;
    const RParameterRows rows;
    RModulatorPages pages;
    RPresetManager presets;
    std::optional<RXMLItem> beforeRandomize;
    RTalvoreAudioEffectPlugin::Place randomizedPlace{};
};
