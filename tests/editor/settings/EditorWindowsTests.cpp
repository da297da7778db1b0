// All that the editor opens for settings, as its user gets there.
#include "editor/EditorTest.h"
#include "editor/RCustomEditor.h"
#include "editor/midi/RMIDISettingsWindow.h"

namespace {

class EditorWindowsTests : public EditorTest {
protected:
    EditorWindowsTests() { editor->ShowWindow(); }

    RWindow& OpenFromMainMenu(int32_t row, const RString& name) {
        ClickCaption(*editor, "settings");
        ChooseFromMenu(row);
        user.Settle();
        RWindow* const opened = FindWindow(name);
        if (!opened) throw std::runtime_error("It does not open " + name.ConvertToUTF8());
        return *opened;
    }

    std::unique_ptr<RCustomEditor> editor = std::make_unique<RCustomEditor>(plugin);
    const int32_t feedback = played.Find("Band 1 - Tap 1 - Feedback");
};

TEST_F(EditorWindowsTests, TheyCloseWithTheEditorAndLeaveTheSongAlone) {
    plugin.SelectSlot(1);
    plugin.SetParameter(feedback, 0.8);
    plugin.SelectSlot(0);
    const double before = plugin.GetParameter(feedback);

    OpenFromMainMenu(0, "Settings");
    auto& midi = static_cast<RMIDISettingsWindow&>(OpenFromMainMenu(1, "MIDISettings"));
    midi.LearnController(3);
    Get(*editor, "Morph").Click({});  // the others lie over it
    user.Settle();
    RWindow& morph = *FindWindow("ABCDEditor");
    const RControl& square = Get(morph, "square");
    user.Click(square.GetScreenPosition() + RPoint{square.GetSize().width - 2, 2});
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.8, 1e-6);

    user.Press();
    editor.reset();
    user.Settle();
    for (const char* const name : {"Settings", "MIDISettings", "ABCDEditor"})
        EXPECT_EQ(FindWindow(RString::FromStaticText(name)), nullptr) << name;
    EXPECT_FALSE(modulation.midi.isLearning);
    EXPECT_NEAR(plugin.GetParameter(feedback), before, 1e-6);
}

// A song that the host loads meanwhile is what they show then.
TEST_F(EditorWindowsTests, TheyShowTheSongThatIsLoadedMeanwhile) {
    RXMLItem song("song");
    {
        RTalvoreAudioEffectPlugin other;
        other.modulationBlock = 8;
        RMIDIController& row = other.GetModulation().midi.controllers[0];
        row.SetTarget(other, feedback);
        row.isEnabled.value.Set(1);
        other.Store({true, &song});
    }
    RWindow& settings = OpenFromMainMenu(0, "Settings");
    RWindow& midi = OpenFromMainMenu(1, "MIDISettings");
    plugin.Store({false, &song});
    user.Settle();
    const auto& list = static_cast<RListBox&>(Get(Get(midi, "Controllers"), "Controllers"));
    EXPECT_EQ(list.GetItems()[0]->GetText(), RString("Band 1 - Tap 1 - Feedback"));
    EXPECT_EQ(list.GetItems()[0]->GetCheck(), RCheckBoxState::On);
    const auto& protection = Get(settings, "Modulator").GetChildren();
    EXPECT_TRUE(static_cast<RCheckBox*>(protection[3])->IsChecked()) << "8 frames";
}

}  // namespace
