#pragma once

#include "editor/midi/RMIDITargetList.h"
#include "presets/RPresetManager.h"

class RPreviousNextPresetController;
class RAudioEffectPluginToAudioPluginAdapter;

// What the plug-in does when somebody plays MIDI: controllers and notes move parameters, and a controller
// steps through the presets.
class RMIDISettingsWindow final : public RWindow {
public:
    RMIDISettingsWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& plugin);
    ~RMIDISettingsWindow() override;

    // Selects this row, which alone takes the next controller that is moved.
    void LearnController(int32_t row);

private:
    void FillControllers(RPanel& panel);
    void FillNotes(RPanel& panel);
    void FillPresetSwitch(RPanel& panel);

    void HearController(const ROnItemParams<RMIDIControllers::Heard>& heard);
    void HearNote(const ROnItemParams<RMIDIControllers::Heard>& heard);
    void EndLearning();

    RModulation& modulation;
    RPreviousNextPresetController& presetSwitch;
    RPresetManager presets;
    RMIDITargetList* controllers = nullptr;
    RMIDITargetList* notes = nullptr;
    bool isPresetSwitchLearning = false;
};

// Opens it for the editor that the control is in, which has one. With a row, its controller is to be learned.
void RShowMIDISettings(RControl& control, RAudioEffectPluginToAudioPluginAdapter& plugin,
                       int32_t learningRow = -1);
