// Tests of all windows that the editor opens for settings, opened as a user does.
#include "editor/EditorTest.h"
#include "editor/RCustomEditor.h"
#include "editor/midi/RMIDISettingsWindow.h"
#include "editor/modulators/RModulatorWindow.h"
#include "editor/multiparameters/RMultiparameterWindow.h"
#include "editor/settings/RSettingsWindow.h"
#include "editor/settings/RSurroundWindow.h"
#include "foundation/texts/RFormatter.h"
#include "module/RConfiguration.h"
#include "platform/RSystemThread.h"
#include "streams/net/RWebSettings.h"
#include "streams/net/TestServer.h"

namespace {

class EditorWindowsTests : public EditorTest {
protected:
    EditorWindowsTests() { editor->ShowWindow(); }

    void ChooseFromMainMenu(const RString& title) {
        ClickCaption(*editor, "settings");
        ChooseFromMenu(title);
    }
    RWindow& OpenFromMainMenu(const RString& title, const RString& name) {
        ChooseFromMainMenu(title);
        user.Settle();
        RWindow* const opened = FindWindow(name);
        if (!opened) throw std::runtime_error("It does not open " + name.ConvertToUTF8());
        return *opened;
    }

    // Waits for the message that opens when the server has answered, and reads it.
    void ReadNextMessage() {
        user.Later([this] {
            const RControl* const text = Find(*RWindow::GetAll().back(), "Info");
            if (!text) {
                RSleep(1);
                return ReadNextMessage();
            }
            message = GetText(*text);
            RWindow::GetAll().back()->CloseWithResult(RModalValue::No);
        });
    }

    RString message;
    std::unique_ptr<RCustomEditor> editor = std::make_unique<RCustomEditor>(plugin);
    const int32_t feedback = played.Find("Band 1 - Tap 1 - Feedback");
};

TEST_F(EditorWindowsTests, ClosingTheEditorClosesThemAndKeepsTheSong) {
    plugin.SelectSlot(1);
    plugin.SetParameter(feedback, 0.8);
    plugin.SelectSlot(0);
    const double before = plugin.GetParameter(feedback);

    OpenFromMainMenu("Settings", "Settings");
    auto& midi = static_cast<RMIDISettingsWindow&>(OpenFromMainMenu("MIDI settings", "MIDISettings"));
    midi.LearnController(3);
    Get(*editor, "Morph").Click({});  // called directly, because other windows cover the button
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

TEST_F(EditorWindowsTests, DefaultSettingsAreThoseOfNewInstances) {
    plugin.SetParameter(feedback, 0.8);
    ReadNextMessage();
    ChooseFromMainMenu("Set default settings");
    EXPECT_EQ(message, RString("Default settings have successfully been set."));
    EXPECT_NEAR(PlayedPlugin()->GetParameter(feedback), 0.8, 1e-6);
}

TEST_F(EditorWindowsTests, NewEditorsHaveTheOriginalStyleAndSizeAfterAReset) {
    dynamic_cast<RBaseStyle&>(RStyle::GetDefault()).SaveForUser();
    editor->StoreSizeAsDefault();
    user.Later([this] {
        ReadNextMessage();
        Click(*Find(*RWindow::GetAll().back(), "Yes"));
    });
    ChooseFromMainMenu("Reset default editor size and style");
    EXPECT_GE(message.FindNoCase("restart your host"), 0);
    EXPECT_FALSE(RFile::Exists(RBaseStyle::GetSettingsPath()));
    EXPECT_EQ(RConfiguration::GetDefaultEditorSize(plugin.GetProductName()), RConfiguration::EditorSize());
}

TEST_F(EditorWindowsTests, TheEditorMayCloseWhileAServerIsSlow) {
    const TestServer server({{"HTTP/1.0 200 OK\r\n\r\nOK\r\n7.10\r\n"}, {"HTTP", TestServer::Hangs}});
    RWebSettings::host = RFormat("127.0.0.1:{0}", server.GetPort());
    ReadNextMessage();
    ChooseFromMainMenu("Check for updates");
    EXPECT_EQ(message, RString("No new updates have been found."));

    user.Later([this] { editor.reset(); });
    ChooseFromMainMenu("Check for updates");
    EXPECT_FALSE(editor);
    RWebSettings::host.Clear();
}

// A message of many pages would fill the screen, without a button to close it.
TEST_F(EditorWindowsTests, AnUpdateHasAShortName) {
    const std::string ok = "HTTP/1.0 200 OK\r\n\r\nOK\r\n";
    const TestServer server({{ok + "7.11\r\n"}, {ok + std::string(5'000, '7') + "\r\n"}});
    RWebSettings::host = RFormat("127.0.0.1:{0}", server.GetPort());
    for (const char* const expected :
         {"There is a newer version 7.11 available. Would you like to proceed to the download page?",
          "Couldn't connect to Talvore server. Please check your internet connection."}) {
        ReadNextMessage();
        ChooseFromMainMenu("Check for updates");
        EXPECT_EQ(message.ConvertToUTF8(), expected);
    }
    RWebSettings::host.Clear();
}

// Windows remember how the user has left them, but the settings that they show are those of the song.
TEST_F(EditorWindowsTests, OpeningThemAgainDoesNotChangeTheSong) {
    const auto save = [this] {
        RXMLItem song("song");
        plugin.Store(RStoreContext::Save(song));
        return Write(song);
    };
    const auto openAll = [this] {
        const auto look = [this](RWindow& opened) {
            opened.ShowWindow();
            user.Settle();
            opened.CloseWindow();
        };
        for (int32_t index = 0; index < 2; ++index) {
            look(*std::make_unique<RModulatorWindow>(editor.get(), plugin, index));
            look(*std::make_unique<RMultiparameterWindow>(editor.get(), plugin, index));
        }
        look(*std::make_unique<RMIDISettingsWindow>(editor.get(), plugin));
        look(*std::make_unique<RSettingsWindow>(editor.get(), plugin));
        look(*std::make_unique<RSurroundWindow>(*editor, plugin));
    };
    openAll();
    for (int32_t index = 0; index < plugin.GetParameterCount(); ++index)
        plugin.SetParameter(index, index % 7 / 6.0);
    const std::string song = save();
    openAll();
    EXPECT_EQ(save(), song);
}

// The host loads a song while the windows are open. They must show the new settings.
TEST_F(EditorWindowsTests, TheyShowASongThatIsLoadedMeanwhile) {
    RXMLItem song("song");
    {
        RTalvoreAudioEffectPlugin other;
        other.modulationBlock = 8;
        RMIDIController& row = other.GetModulation().midi.controllers[0];
        row.SetTarget(other, feedback);
        row.isEnabled.value.Set(1);
        other.Store(RStoreContext::Save(song));
    }
    RWindow& settings = OpenFromMainMenu("Settings", "Settings");
    RWindow& midi = OpenFromMainMenu("MIDI settings", "MIDISettings");
    plugin.Store(RStoreContext::Load(song));
    user.Settle();
    const auto& list = static_cast<RListBox&>(Get(Get(midi, "Controllers"), "Controllers"));
    EXPECT_EQ(list.GetItems()[0]->GetText(), RString("Band 1 - Tap 1 - Feedback"));
    EXPECT_EQ(list.GetItems()[0]->GetCheck(), RCheckBoxState::On);
    const auto& protection = Get(settings, "Modulator").GetChildren();
    EXPECT_TRUE(static_cast<RCheckBox*>(protection[3])->IsChecked()) << "8 frames";
}

}  // namespace
