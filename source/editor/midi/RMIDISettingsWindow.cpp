#include "editor/midi/RMIDISettingsWindow.h"

#include <utility>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "adapter/RModulatorPresets.h"
#include "editor/targets/RRangeModeHelp.h"
#include "foundation/texts/RTranslate.h"
#include "gui/controls/RHoldWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/controls/values/RSwitcher.h"
#include "gui/controls/values/RTracker.h"
#include "gui/editors/modulation/RMakeChannelValue.h"
#include "gui/forms/ROkCancelButtons.h"
#include "gui/presets/RPresetButtons.h"
#include "values/RUnitValues.h"
#include "values/RValueChoice.h"

namespace {

constexpr char controllerHelp[] = "<name>Controller</name> defines source controller.";

// Names from the MIDI standard.
constexpr std::pair<int32_t, const char*> controllerNames[] = {{0, "Bank select"},
                                                               {1, "Modulation wheel"},
                                                               {2, "Breath controller"},
                                                               {4, "Foot controller"},
                                                               {5, "Portamento time"},
                                                               {6, "Data entry MSB"},
                                                               {7, "Main volume"},
                                                               {8, "Balance"},
                                                               {10, "Pan"},
                                                               {12, "Effect control 1"},
                                                               {13, "Effect control 2"},
                                                               {16, "General purpose 1"},
                                                               {17, "General purpose 2"},
                                                               {18, "General purpose 3"},
                                                               {19, "General purpose 4"},
                                                               {64, "Damper pedal"},
                                                               {65, "Portamento"},
                                                               {66, "Sostenuto"},
                                                               {67, "Soft pedal"},
                                                               {68, "Legato footswitch"},
                                                               {69, "Hold 2"},
                                                               {70, "Sound variation"},
                                                               {71, "Timbre/harmonic content"},
                                                               {72, "Release time"},
                                                               {73, "Attack time"},
                                                               {74, "Brightness"},
                                                               {80, "General purpose 5"},
                                                               {81, "General purpose 6"},
                                                               {82, "General purpose 7"},
                                                               {83, "General purpose 8"},
                                                               {84, "Portamento control"},
                                                               {91, "Effects 1 depth"},
                                                               {92, "Effects 2 depth"},
                                                               {93, "Effects 3 depth"},
                                                               {94, "Effects 4 depth"},
                                                               {95, "Effects 5 depth"},
                                                               {96, "Data increment"},
                                                               {97, "Data decrement"},
                                                               {121, "Reset controllers"},
                                                               {122, "Local control"},
                                                               {123, "All notes off"},
                                                               {124, "Omni off"},
                                                               {125, "Omni on"},
                                                               {126, "Mono on"},
                                                               {127, "Poly on"}};

std::shared_ptr<RValue> MakeControllerValue() {
    RStringList names;
    for (int32_t number = 0; number < RMIDIMessage::Aftertouch; ++number)
        names.Append(RString::FromInteger(number));
    for (const auto& [number, name] : controllerNames)
        names[static_cast<size_t>(number)] += " - " + RString::FromStaticText(name);
    for (const RString& message :
         RStringList{"Aftertouch", "Pitch-bend", "Velocity (on & off)", "Velocity (on)"})
        names.Append(RTranslate(message));
    return std::make_shared<RValueList>(0, std::move(names));
}

RPanel& AddSwitchedPanel(RWindow& window, const RString& name, const RString& caption, const RString& help,
                         const RSetting& isOn) {
    RPanel& panel = RAddPanel(window, name, caption, help);
    RAddCaptionSwitch(panel, "Enable", "Enable", {}, isOn).EndGroup();
    RUpdateOnRefresh(panel, [&panel, isOn] { panel.SetContentsEnabled(isOn.get() != 0); });
    return panel;
}

}  // namespace

RMIDISettingsWindow::RMIDISettingsWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& plugin)
    : RWindow(newOwner, "MIDISettings", RTranslate("MIDI settings")),
      modulation(plugin.GetModulation()),
      presetSwitch(plugin.GetPresetController()),
      presets(RMakeControllerPresets(modulation)) {
    savesStateOfChildren = false;
    RRemember(*this);
    minimalClientSize.width = 786;
    SetHelp(RTranslate(
        "<name>MIDI settings</name> window lets you configure, how the plugin reacts to various MIDI "
        "messages. You can use MIDI controllers, MIDI notes and you can also configure a controller to "
        "switch between presets, which is especially useful for realtime performances."));
    RAddPresetButtons(*this, presets);

    FillControllers(AddSwitchedPanel(*this, "Controllers", "Controllers",
                                     "<name>Controllers panel</name> contains settings of MIDI controllers.",
                                     modulation.midi.areControllersEnabled));
    FillNotes(AddSwitchedPanel(
        *this, "Notes", "Notes",
        "<name>Notes panel</name> contains settings of MIDI note controllers, thus if you want to control "
        "parameters using MIDI keys.",
        modulation.midi.areNotesEnabled));
    FillPresetSwitch(AddSwitchedPanel(
        *this, "PresetSwitchTrigger", "Preset switch trigger",
        "<name>Preset switch trigger panel</name> lets you select a MIDI controller, which will switch "
        "presets. It provides the same action as clicking the arrows next to the main preset button. When "
        "the controller value gets below 33%, previous preset is loaded. When the controller value gets "
        "above 66%, next preset is loaded.",
        presetSwitch.isEnabled));
    RAddOk(*this).SetFocus();  // in a list, Enter would switch a row off

    RUpdateOnRefresh(*this, [this, &plugin, stamp = plugin.GetStamp()]() mutable {
        const auto current = plugin.GetStamp();
        if (std::exchange(stamp, current) != current) EndLearning();  // the rows show another slot now
        modulation.midi.isLearning =
            controllers->IsLearning() || notes->IsLearning() || isPresetSwitchLearning;
    });
    onClose.Connect(this, &RMIDISettingsWindow::EndLearning);
    modulation.midi.controllerReceived.Connect(this, &RMIDISettingsWindow::OnController);
    modulation.midi.noteReceived.Connect(this, &RMIDISettingsWindow::OnNote);
    modulation.changed.Connect(this, &RWindow::Refresh);
    plugin.settingsChanged.Connect(this, &RWindow::Refresh);
    plugin.GetParameterNotifier().changed.Connect(this, &RWindow::Refresh);
}

RMIDISettingsWindow::~RMIDISettingsWindow() {
    modulation.midi.isLearning = false;
}

void RMIDISettingsWindow::FillControllers(RPanel& panel) {
    auto& list = panel.Add<RMIDITargetList>("Controllers", modulation, modulation.midi.controllers,
                                            &RMIDIController::controller);
    controllers = &list;
    panel.AddLayout<RLayoutLeft>().AddControl(list);
    panel.AddLayout<RLayoutGrid>();
    list.AddParameterButton(panel);
    list.AddMIDIPanel(panel, "Controller", MakeControllerValue(), RString(controllerHelp));

    const auto get = [this]() -> RMIDIController& {
        return modulation.midi.controllers[static_cast<size_t>(controllers->GetSelected())];
    };
    const auto hasInterval = [get] { return get().rangeMode == RRangeMode::Interval; };
    RPanel& values = RAddPanel(panel, "Values", "Values");
    values.usesParentHelp = true;
    list.AddValue(values, "Value", "Value", &RMIDITarget::value)
        .Help(
            "<name>Value</name> defines center value (or minimum in case <reference>interval "
            "mode</reference> is used).");
    list.AddValue(values, "MaxValue", "Max value", &RMIDITarget::maxValue)
        .Help(
            "<name>Max value</name> defines maximum value in case <reference>interval mode</reference> is "
            "used.")
        .EnableWhile(hasInterval);
    RAddValue<RTracker>(values, "Depth", "Depth", std::make_shared<RValuePercents>(1.0),
                        list.Link([get]() -> RPluginParameter& { return get().range; }))
        .Help(
            "<name>Depth</name> defines the value range, size of the interval from which the values are "
            "used.")
        .EnableWhile([hasInterval] { return !hasInterval(); });
    RAddValue<RSwitcher>(values, "Range mode", "Range mode", std::make_shared<RValueEnum<RRangeMode>>(),
                         {[get] { return static_cast<double>(get().rangeMode.Get()); },
                          [this, get](double mode) {
                              modulation.Change([&] { get().rangeMode = static_cast<RRangeMode>(mode); });
                          }})
        .Help(RString(RRangeModeHelp));
    RAddCheckBox(values, "Invert", "Invert", list.Link([get]() -> RPluginParameter& {
        return get().isInverted;
    })).Help("<name>Invert</name> checkbox inverts the controller shape, so minimum becomes maximum etc.");
}

void RMIDISettingsWindow::FillNotes(RPanel& panel) {
    auto& list = panel.Add<RMIDITargetList>("NoteControllers", modulation, modulation.midi.notes,
                                            &RNoteController::note);
    notes = &list;
    panel.AddLayout<RLayoutLeft>().AddControl(list);
    panel.AddLayout<RLayoutGrid>();
    list.AddParameterButton(panel);
    list.AddMIDIPanel(panel, "Note", std::make_shared<RValueMIDINote>(),
                      "<name>Note</name> defines controller's target MIDI note. It is used only in "
                      "<value>On/Off</value> and <value>Switch</value> modes.");

    const auto get = [this]() -> RNoteController& {
        return modulation.midi.notes[static_cast<size_t>(notes->GetSelected())];
    };
    RPanel& values = RAddPanel(panel, "Values", "Values");
    values.usesParentHelp = true;
    RAddValue<RSwitcher>(values, "Mode", "Mode", std::make_shared<RValueEnum<RNoteControllerMode>>(),
                         {[get] { return static_cast<double>(get().mode.Get()); },
                          [this, get](double mode) {
                              modulation.Change([&] { get().mode = static_cast<RNoteControllerMode>(mode); });
                          }})
        .Help(
            "<name>Mode</name> defines how notes control the parameter. <value>Linear</value> and "
            "<value>Logarithmic</value> modes follow the pitch of the last note; logarithmic scale is "
            "useful for frequencies of oscillators. <value>On/Off</value> mode is a trigger: it sets "
            "maximum while the selected note is pressed and minimum when it is released. "
            "<value>Switch</value> mode reacts only to presses, each of them switches between minimum "
            "and maximum. <value>All octaves</value> variants react to the note in any octave.");
    list.AddValue(values, "MinValue", "Min value", &RMIDITarget::value)
        .Help("<name>Min value</name> defines minimum value for the target parameter.");
    list.AddValue(values, "MaxValue", "Max value", &RMIDITarget::maxValue)
        .Help("<name>Max value</name> defines maximum value for the target parameter.");
}

void RMIDISettingsWindow::FillPresetSwitch(RPanel& panel) {
    RAddCaptionSwitch(panel, "Learn", "Learn", {},
                      {[this] { return isPresetSwitchLearning; },
                       [this](double isOn) { isPresetSwitchLearning = isOn != 0; }})
        .Help("<name>Learn</name> enables or disables MIDI learn.");
    RAddValue<RSwitcher>(panel, "Channel", "Channel", RMakeChannelValue(), presetSwitch.channel)
        .Help("<name>Channel</name> defines controller MIDI channel.");
    RAddValue<RSwitcher>(panel, "Controller", "Controller", MakeControllerValue(), presetSwitch.controller)
        .Help(RString(controllerHelp));
}

// --- Learning ---------------------------------------------------------------------------------------------

void RMIDISettingsWindow::LearnController(int32_t row) {
    EndLearning();
    controllers->SetSelected(row);
    controllers->SetLearning(row, true);
    Refresh();
}

void RMIDISettingsWindow::OnController() {
    const RMIDIControllers::ReceivedEvent received = modulation.midi.controllerReceived.last;
    controllers->Learn(received);
    if (isPresetSwitchLearning) {
        presetSwitch.channel = received.channel;
        presetSwitch.controller = received.number;
        MarkEdited();
    }
    Refresh();
}

void RMIDISettingsWindow::OnNote() {
    notes->Learn(modulation.midi.noteReceived.last);
    Refresh();
}

void RMIDISettingsWindow::EndLearning() {
    controllers->StopLearning();
    notes->StopLearning();
    isPresetSwitchLearning = false;
    modulation.midi.isLearning = false;
}

// --- Opening ----------------------------------------------------------------------------------------------

void RShowMIDISettings(RControl& control, RAudioEffectPluginToAudioPluginAdapter& plugin,
                       int32_t learningRow) {
    RWindow& editor = control.GetWindow();
    auto& window = RHoldWindow<RMIDISettingsWindow>(editor);
    window.Show(&editor, plugin);
    if (learningRow >= 0) window->LearnController(learningRow);
}
