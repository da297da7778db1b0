#pragma once

#include "editor/midi/RMIDITargetList.h"
#include "presets/RPresetManager.h"

class RPreviousNextPresetController;
class RAudioEffectPluginToAudioPluginAdapter;

// Sets how the plug-in reacts to MIDI: which parameters are moved by controllers and notes, and which
// controller steps through the presets.
class RMIDISettingsWindow final : public RWindow {
public:
    RMIDISettingsWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& plugin);
    ~RMIDISettingsWindow() override;

    // Selects a row, and switches learning on for this row only.
    void LearnController(int32_t row);

private:
    void FillControllers(RPanel& panel);
    void FillNotes(RPanel& panel);
    void FillPresetSwitch(RPanel& panel);

    void OnController();
    void OnNote();
    void EndLearning();

    RModulation& modulation;
    RPreviousNextPresetController& presetSwitch;
    RPresetManager presets;
    RMIDITargetList* controllers = nullptr;
    RMIDITargetList* notes = nullptr;
    bool isPresetSwitchLearning = false;
};

// Opens the MIDI settings of the editor that contains the control. If `learningRow` is given, this row starts
// to learn its controller.
void RShowMIDISettings(RControl& control, RAudioEffectPluginToAudioPluginAdapter& plugin,
                       int32_t learningRow = -1);
