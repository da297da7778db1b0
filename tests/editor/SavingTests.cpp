// Whatever the user changes in the editor, the host must hear that there is something to save: by the
// automation of a parameter, or else by RAudioPluginAdapter::ReportEdit.
#include <algorithm>

#include "editor/EditorTest.h"
#include "editor/RCustomEditor.h"
#include "editor/midi/RMIDISettingsWindow.h"
#include "editor/modulators/RModulatorWindow.h"
#include "editor/multiparameters/RMultiparameterWindow.h"
#include "editor/settings/RSettingsWindow.h"
#include "editor/settings/RSurroundWindow.h"
#include "gui/controls/buttons/RCheckBox.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/controls/tabs/RIndexChoice.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/graphs/RGraph.h"
#include "module/RConfiguration.h"

namespace {

class SavingTests : public EditorTest {
protected:
    SavingTests() {
        Aim(modulation.modulators[0]);
        Aim(modulation.multiParameters[0]);
        editor->Start();
        editor->ShowWindow();
        Rest();
        host.saveRequests = 0;
    }
    ~SavingTests() override { editor.reset(); }

    void Aim(RParameterToEditContainer& mover) {
        modulation.Change([&] {
            mover.SetTarget(0, played.Find("Wet"));
            mover[0].isEnabled = true;
        });
    }
    void Rest() {
        user.Settle();
        user.Advance(1000);
    }
    std::string Save() {
        RXMLItem song("song");
        plugin.Store(RStoreContext::Save(song));
        return Write(song);
    }

    // Returns whether a control shows a setting. Other buttons are not used, because they may ask for files.
    static bool IsSetting(const RControl& control) {
        const auto* const button = dynamic_cast<const RButton*>(&control);
        return (button && button->isSwitchable) || dynamic_cast<const RControlValue*>(&control) ||
               dynamic_cast<const RCheckBox*>(&control) || dynamic_cast<const RIndexChoice*>(&control) ||
               dynamic_cast<const RGraph*>(&control) || dynamic_cast<const RListBox*>(&control);
    }
    static void Collect(RControl& parent, std::vector<RControlPointer<>>& found) {
        for (RControl* const child : parent.GetChildren()) {
            if (IsSetting(*child)) found.emplace_back(child);
            Collect(*child, found);
        }
    }
    static std::string GetPath(const RControl& control) {
        const std::string name = control.GetName().ConvertToUTF8();
        return control.GetParent() ? GetPath(*control.GetParent()) + "/" + name : name;
    }

    // Closes menus and dialogs that a click has opened.
    void CloseOthers() {
        const std::vector<RControlPointer<RWindow>> all(RWindow::GetAll().rbegin(), RWindow::GetAll().rend());
        for (const auto& other : all) {
            if (other.Get() == present) return;
            if (other && other->IsOpen()) other->CloseWindow();
        }
    }

    // Uses all settings of a window, and returns how many of them have changed the song.
    int32_t UseAll(RWindow& used) {
        present = &used;
        used.ShowWindow();
        Rest();
        // Controls that turn to another page or switch off a panel must come after everything inside it. The
        // second round uses the settings in another order, with other panels switched on.
        std::vector<RControlPointer<>> settings;
        Collect(used, settings);
        std::ranges::reverse(settings);
        Collect(used, settings);
        std::reverse(settings.begin() + std::ssize(settings) / 2, settings.end());
        int32_t changes = 0;
        for (const RControlPointer<>& setting : settings) {
            if (!setting || !setting->IsShown() || !setting->IsEnabled()) continue;
            const std::string path = GetPath(*setting), before = Save();
            host.changed.clear();
            host.saveRequests = 0;
            const bool wasBypassed = host.isBypassed;
            const RSize size = setting->GetSize();
            user.Move(setting->GetScreenPosition() + RPoint{size.width / 3, size.height / 3});
            user.Later([this] { CloseOthers(); });
            user.Press();
            user.Move(setting->GetScreenPosition() + RPoint{size.width / 2, size.height / 2});
            user.Release();
            user.Settle();
            if (Save() == before) user.Wheel(1);
            Rest();
            const bool isChanged = Save() != before;
            changes += isChanged;
            const bool isParameter = !host.changed.empty() || host.isBypassed != wasBypassed;
            if (isChanged)
                EXPECT_TRUE(isParameter || host.saveRequests > 0) << path;
            else
                EXPECT_EQ(host.saveRequests, 0) << path;
            EXPECT_LE(host.saveRequests, isParameter ? 0 : 1) << path;
            CloseOthers();
        }
        return changes;
    }

    std::unique_ptr<RCustomEditor> editor = std::make_unique<RCustomEditor>(plugin);
    const RWindow* present = nullptr;  // the window whose settings are used
};

TEST_F(SavingTests, TheHostHearsOfEachSettingOfAModulator) {
    for (int32_t mode = 0; mode < REnumCount<RLFOMode>; ++mode) {
        modulation.Change([&] { modulation.modulators[0].SetMode(static_cast<RLFOMode>(mode)); });
        EXPECT_GT(UseAll(*std::make_unique<RModulatorWindow>(editor.get(), plugin, 0)), 5) << mode;
    }
}

TEST_F(SavingTests, TheHostHearsOfEachStep) {
    const auto modulator = std::make_unique<RModulatorWindow>(editor.get(), plugin, 0);
    modulator->ShowWindow();
    ClickOnce(Get(*modulator, "StepDepthEdit"));
    EXPECT_GT(UseAll(*FindWindow("StepSequencerEditor")), 2);
}

TEST_F(SavingTests, TheHostHearsOfEachSettingOfTheOtherWindows) {
    for (int32_t mode = 0; mode < REnumCount<RMultiParameterMode>; ++mode) {
        modulation.Change(
            [&] { modulation.multiParameters[0].mode = static_cast<RMultiParameterMode>(mode); });
        EXPECT_GT(UseAll(*std::make_unique<RMultiparameterWindow>(editor.get(), plugin, 0)), 5) << mode;
    }
    EXPECT_GT(UseAll(*std::make_unique<RMIDISettingsWindow>(editor.get(), plugin)), 5);
    EXPECT_GT(UseAll(*std::make_unique<RSettingsWindow>(editor.get(), plugin)), 5);
    RProcessingChoices choices = plugin.GetProcessingChoices();
    choices.channelMode = RChannelMode::Surround;
    plugin.SetProcessingChoices(choices);
    EXPECT_GT(UseAll(*std::make_unique<RSurroundWindow>(*editor, plugin)), 5);
    EXPECT_GT(UseAll(*editor), 5);
}

// Typing a name or drawing a waveform is a single change. Changes by the host don't count.
TEST_F(SavingTests, TheHostHearsOfEachEditOnce) {
    RMultiparameterWindow edited(editor.get(), plugin, 0);
    edited.ShowWindow();
    ClickOnce(Get(edited, "Name"));
    for (const char* const letter : {"D", "i", "r", "t"}) {
        user.Type(RString::FromCText(letter));
        user.Advance(200);
    }
    EXPECT_EQ(host.saveRequests, 0);
    user.Advance(300);
    EXPECT_EQ(host.saveRequests, 1);
    EXPECT_EQ(modulation.multiParameters[0].name, "Dirt");

    RXMLItem song("song");
    plugin.Store(RStoreContext::Save(song));
    user.Type("y");
    plugin.Store(RStoreContext::Load(song));
    plugin.SetParameter(played.Find("Dry"), 0.3);
    modulation.modulators[0].settings[RLFOSettings::Enabled].value.Set(1);
    played.Play(MakeTone(440, 4800));
    Rest();
    EXPECT_EQ(host.saveRequests, 1) << "it has loaded another song, and moved what is in there";
}

// Some hosts add a step to their undo list for each notification.
TEST_F(SavingTests, ChangedParametersNeedNoSecondNotification) {
    const std::function<void()> changes[] = {
        [this] { ClickOnce(Get(*editor, "enable1")); },
        [this] { ClickCaption(*editor, "random"); },
        [this] { ClickCaption(Get(*editor, "BandParameters1"), "random"); },
        [this] { ClickOnce(Get(*editor, "AGC")), plugin.SelectSlot(2); },
    };
    for (const auto& change : changes) {
        host.changed.clear();
        change();
        Rest();
        EXPECT_FALSE(host.changed.empty()) << &change - changes;
        EXPECT_EQ(host.saveRequests, 0) << &change - changes;
    }
}

// Hosts get that in each block, and not all of them count it as something to save.
TEST_F(SavingTests, AutomationThatAModulatorWritesHidesNoEdit) {
    modulation.modulators[0].writesAutomation = true;
    modulation.modulators[0].settings[RLFOSettings::Enabled].value.Set(1);
    ClickOnce(Get(*editor, "AGC"));
    played.Play(MakeTone(440, 4800));
    EXPECT_FALSE(host.changed.empty());
    Rest();
    EXPECT_EQ(host.saveRequests, 1);
}

TEST_F(SavingTests, HostsMayCloseTheEditorWithinTheNotification) {
    host.onReport = [this] { editor.reset(); };
    ClickOnce(Get(*editor, "AGC"));
    Rest();
    EXPECT_EQ(host.saveRequests, 1);
    EXPECT_FALSE(editor);
}

}  // namespace
