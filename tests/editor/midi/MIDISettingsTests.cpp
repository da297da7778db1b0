// Tests of the window for MIDI controllers, notes and program changes.
#include "editor/EditorTest.h"
#include "editor/midi/RMIDISettingsWindow.h"

namespace {

class MIDISettingsTests : public EditorTest {
protected:
    MIDISettingsTests() { part.Make<RMIDISettingsWindow>(nullptr, plugin).ShowWindow(); }

    // Moves a controller, and handles the events that follow.
    void Play(PlayedPlugin& heard, int32_t channel, uint8_t controller, double value) {
        heard->ProcessMIDIController(0, 0, channel - 1, controller, value);
        heard.Play(Sound(64));
        user.Settle();
    }
    void Turn(uint8_t controller, double value) { Play(played, 3, controller, value); }

    RMIDIControllers& midi = modulation.midi;
    RMIDISettingsWindow& GetSettings() { return static_cast<RMIDISettingsWindow&>(*part); }
    RControl& GetPanel() { return Get("Controllers"); }
    RListBox& GetList() { return static_cast<RListBox&>(Get(GetPanel(), "Controllers")); }
    void ClickCheck(int32_t row) {
        user.Advance(1000);
        user.Click(GetList().GetScreenPosition() + GetList().GetCheckRect(row).Center());
    }

    const int32_t feedback = played.Find("Band 1 - Tap 1 - Feedback");
};

// The controller is learned, the song is saved, and another instance loads it.
TEST_F(MIDISettingsTests, ALearnedControllerIsSavedWithTheSong) {
    ClickCaption(GetPanel(), "Enable");
    ASSERT_TRUE(midi.areControllersEnabled);
    modulation.Change([&] { midi.controllers[0].SetTarget(plugin, feedback); });
    midi.controllers[0].isEnabled.value.Set(1);
    ClickCaption(Get(GetPanel(), "MIDI"), "Learn");
    Turn(74, 0.5);
    EXPECT_EQ(std::pair(midi.controllers[0].channel.Get(), midi.controllers[0].controller.Get()),
              std::pair(3, 74));
    ClickCaption(Get(GetPanel(), "MIDI"), "Learn");
    Turn(75, 0.1);
    EXPECT_EQ(midi.controllers[0].controller, 74) << "it has stopped learning";

    RXMLItem song("song");
    plugin.Store(RStoreContext::Save(song));
    PlayedPlugin tomorrow;
    tomorrow->Store(RStoreContext::Load(song));
    Play(tomorrow, 3, 74, 0.25);
    EXPECT_NEAR(tomorrow->GetParameter(feedback), 0.25, 1e-6);
    Play(tomorrow, 4, 74, 1);
    EXPECT_NEAR(tomorrow->GetParameter(feedback), 0.25, 1e-6) << "another channel";
}

TEST_F(MIDISettingsTests, EnterClosesTheWindowAndKeepsTheRows) {
    midi.areControllersEnabled = true;
    midi.controllers[0].isEnabled.value.Set(1);
    part.Make<RMIDISettingsWindow>(nullptr, plugin).ShowWindow();
    user.Key(RKey::Enter);
    EXPECT_FALSE(part->IsOpen());
    EXPECT_TRUE(midi.controllers[0].isEnabled.IsOn());
}

TEST_F(MIDISettingsTests, EachRowLearnsForItself) {
    RListBox& list = GetList();
    GetSettings().LearnController(2);
    EXPECT_EQ(list.GetSelected(), 2);
    Turn(19, 1);
    GetSettings().LearnController(5);
    Turn(20, 1);
    EXPECT_EQ(midi.controllers[2].controller, 19) << "it keeps its own when the next one is asked for";
    EXPECT_EQ(midi.controllers[5].controller, 20);

    // Rows for which the user switches learning on by hand learn together.
    ClickCaption(GetPanel(), "Enable");
    list.SetSelected(2);
    part->Refresh();
    ClickCaption(Get(GetPanel(), "MIDI"), "Learn");

    auto& trigger = plugin.GetPresetController();
    ClickCaption(Get("PresetSwitchTrigger"), "Learn");
    Turn(21, 1);
    EXPECT_EQ(std::pair(trigger.channel.Get(), trigger.controller.Get()), std::pair(3, 21));

    ClickCaption(Get("PresetSwitchTrigger"), "Learn");
    plugin.SelectSlot(1);
    user.Settle();
    Turn(23, 1);
    EXPECT_TRUE(midi.controllers[2].HasDefaultSettings()) << "nobody has asked to learn in this slot";
    plugin.SelectSlot(0);
    GetSettings().LearnController(2);

    part->CloseWindow();
    Turn(22, 1);
    EXPECT_EQ(midi.controllers[2].controller, 21) << "nobody learns any more";
    EXPECT_EQ(trigger.controller, 21);
    EXPECT_FALSE(midi.isLearning);
}

TEST_F(MIDISettingsTests, ARowIsEnabledInTheListAndNamesItsParameter) {
    ClickCaption(GetPanel(), "Enable");
    RListBox& list = GetList();
    EXPECT_EQ(list.GetItems()[0]->GetText(), "Select parameter") << "it moves nothing yet";
    ClickCheck(1);
    EXPECT_TRUE(midi.controllers[1].isEnabled.IsOn());

    // Changes by others must be shown at once.
    modulation.Change([&] { midi.controllers[1].SetTarget(plugin, feedback); });
    user.Settle();
    EXPECT_EQ(list.GetItems()[1]->GetText(), RString("Band 1 - Tap 1 - Feedback"));
    ClickCaption(GetPanel(), "Enable");
    EXPECT_FALSE(list.IsEnabled());
    EXPECT_TRUE(midi.controllers[1].isEnabled.IsOn()) << "a row keeps its own switch";
}

TEST_F(MIDISettingsTests, ARightClickGivesEachValueItsDefault) {
    ClickCaption(GetPanel(), "Enable");
    RMIDIController& row = midi.controllers[0];
    row.rangeMode = RRangeMode::Interval;
    for (RPluginParameter* const end : {&row.value, &row.maxValue})
        end->value.Set(0.5);
    part->Refresh();
    ClickOnce(Get(GetPanel(), "Value"), RSystemEvent::RightButton);
    ClickOnce(Get(GetPanel(), "MaxValue"), RSystemEvent::RightButton);
    EXPECT_EQ(std::pair(row.value.value.Get(), row.maxValue.value.Get()), std::pair(0.0, 1.0));
}

TEST_F(MIDISettingsTests, OneWindowServesAnEditor) {
    window.ShowWindow();
    RShowMIDISettings(window, plugin, 4);
    RShowMIDISettings(window, plugin);
    ASSERT_EQ(window.GetOwnedWindows().size(), 1u);
    EXPECT_TRUE(midi.isLearning);
    window.CloseWindow();
    EXPECT_FALSE(midi.isLearning);
}

}  // namespace
