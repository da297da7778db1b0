// Tests of the windows behind the editor's "Settings" button, and of the square that mixes slots.
#include "adapter/PlayedPlugin.h"
#include "editor/settings/RMorphWindow.h"
#include "editor/settings/RSettingsWindow.h"
#include "editor/settings/RSurroundWindow.h"
#include "foundation/texts/RFormatter.h"
#include "gui/controls/dialogs/RMessageDialogWindow.h"
#include "gui/controls/lists/RListBox.h"
#include "gui/dialogs/RDiskTask.h"
#include "gui/forms/FormTest.h"
#include "gui/presets/RPresetButtons.h"
#include "module/RConfiguration.h"
#include "streams/RMemoryStream.h"
#include "streams/net/RWebSettings.h"
#include "streams/net/TestServer.h"

namespace {

class SettingsTests : public FormTest {
protected:
    RControl& Get(const RString& name) { return *Find(settings, name); }
    bool IsChecked(const RString& name) { return static_cast<RCheckBox&>(Get(name)).IsChecked(); }

    PlayedPlugin played;
    RTalvoreAudioEffectPlugin& plugin = *played;
    RSettingsWindow settings{nullptr, plugin};
};

TEST_F(SettingsTests, EachOptionHoldsAtOnce) {
    settings.ShowWindow();
    Click(Get("showconfirmations"));
    EXPECT_FALSE(RConfiguration::GetConfirmationEnabled());
    Click(Get("DryWetAffectsInputGain"));
    EXPECT_FALSE(plugin.GetMix().wetScalesGains);
    Click(Get("TabletMode"));
    EXPECT_FALSE(RWindows::Get().canMovePointer);
    Click(Get("TabletMode"));
    EXPECT_TRUE(RWindows::Get().canMovePointer);
    Click(Get("hybridcrossover"));
    EXPECT_EQ(plugin.GetMix().crossover, RCrossoverKind::Hybrid);
    EXPECT_FALSE(IsChecked("analogcrossover"));
    user.Click(On(Get("DefaultBands")), RSystemEvent::RightButton);
    EXPECT_EQ(RConfiguration::GetDefaultBandCount(), 3) << "the default";

    // The message tells the user what to do.
    EXPECT_GE(ReadMessageOf([&] { Click(Get("SurroundActivated")); }).FindNoCase("restart your host"), 0);
    EXPECT_TRUE(RConfiguration::GetSurround());
    EXPECT_GE(
        ReadMessageOf([&] { Click(Get("automationcompatibilitymode")); }).FindNoCase("restart the plugin"),
        0);
    EXPECT_TRUE(RConfiguration::GetAutomationCompatibilityMode());
}

TEST_F(SettingsTests, EnterInANewWindowChangesNothing) {
    settings.ShowWindow();
    user.Key(RKey::Enter);
    EXPECT_FALSE(RConfiguration::GetOnlinePresetExchange());
    EXPECT_EQ(plugin.GetProcessingChoices().channelMode, RChannelMode::LeftRight);
}

TEST_F(SettingsTests, AnOptionThatCannotBeSavedTellsWhyAndGoesBack) {
    settings.ShowWindow();
    disk.GetFull(0);
    EXPECT_FALSE(ReadMessageOf([&] { Click(Get("showconfirmations")); }).IsEmpty());
    EXPECT_TRUE(IsChecked("showconfirmations"));
    EXPECT_FALSE(ReadMessageOf([&] { Click(Get("SurroundActivated")); }).IsEmpty());
    EXPECT_FALSE(IsChecked("SurroundActivated"));
}

TEST_F(SettingsTests, SurroundIsShownOnlyIfItIsActivated) {
    EXPECT_EQ(Find(settings, "SurroundSettings"), nullptr);
    RConfiguration::SetSurround(true);
    RTalvoreAudioEffectPlugin inSurround;
    RSettingsWindow next(nullptr, inSurround);
    EXPECT_NE(Find(next, "SurroundSettings"), nullptr);
    RSurroundWindow channels(next, inSurround);
    channels.ShowWindow();
    const auto& lastChannel = static_cast<RCheckBox&>(*Find(channels, "check8"));
    Click(lastChannel);
    EXPECT_FALSE(inSurround.GetProcessingChoices().surroundChannels[7]);

    // The host loads a song while the window is open.
    RXMLItem song;
    RTalvoreAudioEffectPlugin().Store(RStoreContext::Save(song));
    inSurround.Store(RStoreContext::Load(song));
    user.Settle();
    EXPECT_TRUE(lastChannel.IsChecked());
}

TEST_F(SettingsTests, TheOnlineExchangeNeedsAServer) {
    settings.ShowWindow();
    Click(Get("enableonlinepresetexchange"));
    EXPECT_FALSE(RConfiguration::GetOnlinePresetExchange());
    RWebSettings::host = "127.0.0.1";
    settings.Refresh();
    Click(Get("enableonlinepresetexchange"));
    RWebSettings::host.Clear();
    EXPECT_TRUE(RConfiguration::GetOnlinePresetExchange());
}

TEST_F(SettingsTests, TheButtonExchangesPresetsAtOnce) {
    RXMLItem published("r");
    RXMLItem& preset = *published.AppendSubItem("preset");
    preset.SetAttribute("name", "theirs");
    preset.SetAttributeInt("ExchangeIndex", 1);
    RMemoryStream packed;
    published.SaveToCompressedStream(packed);
    const std::string ok = "HTTP/1.0 200 OK\r\n\r\n";
    const TestServer server({{ok + packed.ReadAllAsHex(true).ConvertToUTF8() + "\n"}});
    RWebSettings::host = RFormat("127.0.0.1:{0}", server.GetPort());

    RDiskTask::UseForTests(60'000);
    window.ShowWindow();
    RShowPresets(window, plugin.GetPresets());
    user.Settle();
    settings.ShowWindow();
    RString told;
    const std::function<void()> read = [&] {
        RWindow& last = *RWindow::GetAll().back();
        if (!dynamic_cast<RMessageDialogWindow*>(&last)) return user.Later(read);  // the exchange still runs
        told = *static_cast<const RControlContent*>(Find(last, "Info"))->GetContent()->text;
        last.CloseWithOk();
    };
    user.Later(read);
    Click(Get("onlinepresetexchangenow"));
    user.Settle();
    RWebSettings::host.Clear();
    RDiskTask::UseForTests({});
    EXPECT_EQ(told, RString("1 presets have been added."));
    const RWindow& presets = *window.GetOwnedWindows().back();
    EXPECT_EQ(static_cast<const RListBox*>(Find(presets, "listbox"))->GetCount(), 1) << "shown at once";
}

// --- The square between the slots -------------------------------------------------------------------------

class MorphTests : public FormTest {
protected:
    MorphTests() {
        for (const int32_t slot : {1, 2, 3, 0}) {
            plugin.SelectSlot(slot);
            plugin.SetParameter(feedback, 0.2 * (slot + 1));
        }
        opened.Make(&window, plugin);
        opened->ShowModeless();
    }
    void DragTo(double x, double y) {
        const RControl& square = *Find(*opened, "square");
        const RSize size = square.GetSize();
        user.Move(square.GetScreenPosition() + RPoint{9, 9});
        user.Press();
        user.Move(square.GetScreenPosition() +
                  RPoint{static_cast<int32_t>(x * size.width), static_cast<int32_t>(y * size.height)});
        user.Release();
    }
    std::string SaveSong() {
        RXMLItem song("song");
        plugin.Store(RStoreContext::Save(song));
        return Write(song);
    }

    PlayedPlugin played;
    RTalvoreAudioEffectPlugin& plugin = *played;
    const int32_t feedback = played.Find("Band 1 - Tap 1 - Feedback");
    RWindowPointer<RMorphWindow> opened;
};

TEST_F(MorphTests, ThePointMixesTheSlotsInTheCorners) {
    const std::string before = SaveSong();
    DragTo(2, 0);  // beyond the edge
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.4, 1e-6);
    Click(*Find(*opened, "cancelbutton"));
    EXPECT_FALSE(opened->IsOpen());
    EXPECT_EQ(SaveSong(), before);
}

TEST_F(MorphTests, ClosingTheEditorDuringADragRestoresTheSong) {
    const std::string before = SaveSong();
    DragTo(2, 2);
    user.Press();
    opened.Close();
    EXPECT_EQ(SaveSong(), before);
}

TEST_F(MorphTests, OkMovesTheMixtureToAnotherSlot) {
    DragTo(2, 2);
    user.Later([&] { Click(*Find(*RWindow::GetAll().back(), "Yes")); });
    Click(*Find(*opened, "okbutton"));
    user.Settle();
    EXPECT_FALSE(opened->IsOpen());
    EXPECT_EQ(plugin.GetSlot(), 4);
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.8, 1e-6);
    plugin.SelectSlot(0);
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.2, 1e-6);
}

TEST_F(MorphTests, ASongThatIsLoadedMeanwhileClosesIt) {
    RXMLItem song("song");
    plugin.Store(RStoreContext::Save(song));
    DragTo(2, 2);
    plugin.Store(RStoreContext::Load(song));
    user.Settle();
    EXPECT_FALSE(opened->IsOpen());
    EXPECT_NEAR(plugin.GetParameter(feedback), 0.2, 1e-6);
}

}  // namespace
