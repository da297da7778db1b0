// Tests of the product's editor: bands, slots, and the buttons for the whole plug-in.
#include <functional>
#include <random>

#include "adapter/RModulatorPresets.h"
#include "editor/EditorTest.h"
#include "editor/FindBandPanel.h"
#include "editor/RCustomEditor.h"
#include "editor/frame/RBandEditor.h"
#include "editor/settings/RSettingsWindow.h"
#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/RStaleAnswerGuard.h"
#include "gui/controls/dialogs/REditTextDialog.h"
#include "gui/controls/dialogs/RMessageDialogWindow.h"
#include "gui/controls/edits/REdit.h"
#include "gui/controls/values/RTracker.h"
#include "gui/dialogs/RDocumentation.h"
#include "gui/graphs/RBandGraph.h"
#include "gui/graphs/RBandModel.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RPeakMeter.h"
#include "module/RConfiguration.h"
#include "platform/RShell.h"
#include "streams/ClipboardTurn.h"

namespace {

class FrameTests : public EditorTest {
protected:
    FrameTests() { Open(); }
    ~FrameTests() override { editor.reset(); }

    void Open() {
        editor.reset();
        editor = std::make_unique<RCustomEditor>(plugin);
        editor->Start();
        editor->ShowWindow();
        user.Settle();
    }

    RControl& Get(const RString& name) const { return EditorTest::Get(*editor, name); }
    const RBands& Bands() const { return plugin.GetBands(); }
    RBandPanel& Panel(int32_t band) const {
        return dynamic_cast<RBandPanel&>(Get("BandParameters" + RString::FromInteger(band + 1)));
    }
    bool IsSelected(int32_t band) const {
        const RControl* const panel = Find(*editor, "BandParameters" + RString::FromInteger(band + 1));
        return panel && panel->IsShown();
    }

    int64_t CountMeters() const {  // including those of the input and the output
        const auto& all = Get("Meters").GetChildren();
        return std::count_if(all.begin(), all.end(), [](const RControl* each) {
            return dynamic_cast<const RPeakMeter*>(each) && each->IsShown();
        });
    }

    // Returns a screen position in the graph, given as fractions of its width and height.
    RPoint InGraph(double x, double y) const {
        auto& graph = dynamic_cast<RGraphEditor&>(Get("bands"));
        return graph.GetScreenPosition() + RPoint{graph.x.ToWholePixel(x), graph.y.ToWholePixel(y)};
    }
    void ClickToggle(int32_t band, size_t toggle) {
        auto& graph = dynamic_cast<RGraphEditor&>(Get("bands"));
        const double left = band == 0 ? 0 : Bands().GetLimit(band - 1).value.GetNormalized();
        const RPointF place =
            RBandModel().GetToggleCenter(left, 1, toggle, {graph.x.GetPixelSize(), graph.y.GetPixelSize()});
        user.Advance(1000);  // waits, so that this is no double click
        user.Click(InGraph(place.x, place.y));
    }
    void ChooseFromMenu(RPoint place, const RString& title) {
        user.Advance(1000);
        user.Click(place, RSystemEvent::RightButton);
        EditorTest::ChooseFromMenu(title);
    }
    using EditorTest::ChooseFromMenu;
    RPluginParameter& FindParameter(int32_t band, const RString& id) const {
        return *Bands()[band].effect->GetDescription().Find(id);
    }

    std::unique_ptr<RCustomEditor> editor;
};

TEST_F(FrameTests, BandsAreArrangedByMouse) {
    ASSERT_EQ(Bands().Count(), 3);
    EXPECT_TRUE(IsSelected(0));
    user.Click(InGraph(0.5, 0.2));
    EXPECT_TRUE(IsSelected(1));
    EXPECT_EQ(Panel(1).GetCaption(), "Band 2");
    user.Click(InGraph(0.9, 0.5));
    EXPECT_TRUE(IsSelected(1)) << "the line of a gain is only dragged";

    ChooseFromMenu(InGraph(0.5, 0.2), "Insert band (after)");
    EXPECT_EQ(Bands().Count(), 4);
    EXPECT_NEAR(Bands().GetLimit(1).value.GetNormalized(), 0.5, 0.01);
    EXPECT_TRUE(IsSelected(2));
    EXPECT_EQ(CountMeters(), 4 + 2);
    ChooseFromMenu(InGraph(0.9, 0.2), "Delete band");
    ChooseFromMenu(InGraph(0.9, 0.2), "Delete band");
    EXPECT_EQ(Bands().Count(), 2);
    EXPECT_TRUE(IsSelected(1)) << "the one that was selected has gone";
    EXPECT_EQ(CountMeters(), 2 + 2);

    ChooseFromMenu(InGraph(0.1, 0.2), "Insert band (after)");
    EXPECT_TRUE(IsSelected(1));
    ChooseFromMenu(InGraph(0.05, 0.2), "Delete band");
    EXPECT_TRUE(IsSelected(1));
}

TEST_F(FrameTests, TheHostHearsOfEachParameterThatAChangeMoves) {
    const ClipboardTurn turn;
    RMultiParameter& second = modulation.multiParameters[1];
    second.value.value.Set(0.9);
    modulation.Copy(second);
    FindParameter(1, "feedback").value.SetNormalized(0.9);
    RPresetManager presets = RMakeModulatorPresets(modulation);
    modulation.modulators[2].settings[RLFOSettings::Frequency].value.Set(7);
    presets.AddCurrentAsPreset("Fast");
    modulation.modulators[2].settings[RLFOSettings::Frequency].value.Set(1);

    const std::pair<const char*, std::function<void()>> changes[] = {
        {"insert a band", [&] { ChooseFromMenu(InGraph(0.5, 0.2), "Insert band (before)"); }},
        {"delete a band", [&] { ChooseFromMenu(InGraph(0.5, 0.2), "Delete band"); }},
        {"load modulators", [&] { presets.LoadPresetByOffset(1); }},
        {"move the bands",
         [&] {
             ClickOnce(Get("LFOMenu"));
             ChooseFromMenu("Randomize band limits");
         }},
        {"move a multiparameter", [&] { modulation.MoveMultiParameter(1, 3); }},
        {"paste a multiparameter", [&] { modulation.Paste(second); }}};
    const auto read = [&] {
        const RSynchronizerLock data(modulation.dataLock);
        return plugin.GetUserValues();
    };
    for (const auto& [name, change] : changes) {
        std::vector<double> known = read();
        host.changed.clear();
        change();
        const std::vector<double> present = read();
        EXPECT_NE(present, known) << name;
        for (const int32_t index : host.changed)
            known[static_cast<size_t>(index)] = present[static_cast<size_t>(index)];
        EXPECT_EQ(present, known) << name;
        EXPECT_LT(host.changed.size(), 100) << name << ": nothing else";
    }
}

TEST_F(FrameTests, MuteSoloAndBypassButtonsChangeTheirBand) {
    enum { Mute, Solo, Bypass };
    ClickToggle(1, Solo);
    EXPECT_TRUE(Bands().IsSoloed(1));
    EXPECT_TRUE(Bands()[0].isMuted && Bands()[2].isMuted);
    EXPECT_TRUE(IsSelected(1));
    user.Click(InGraph(0.1, 0.2));
    ClickToggle(1, Bypass);
    EXPECT_TRUE(IsSelected(0)) << "only what is soloed comes to the front";
    ClickToggle(0, Mute);
    EXPECT_FALSE(Bands()[0].isMuted);
    EXPECT_FALSE(Bands().IsSoloed(1));
    ClickToggle(2, Bypass);
    EXPECT_TRUE(Bands()[2].isBypassed);
}

TEST_F(FrameTests, AnExpandedBandIsSoloed) {
    enum { Mute, Solo };
    ClickToggle(2, Mute);
    ChooseFromMenu(InGraph(0.5, 0.2), "Expand band");
    EXPECT_EQ(Bands().GetExpanded(), 1);
    EXPECT_TRUE(Bands().IsSoloed(1));
    ClickToggle(1, Solo);
    EXPECT_EQ(Bands().GetExpanded(), 1);
    ChooseFromMenu(InGraph(0.5, 0.2), "Expand band");
    EXPECT_EQ(Bands().GetExpanded(), -1);
    EXPECT_FALSE(Bands()[0].isMuted || Bands()[2].isMuted);
}

TEST_F(FrameTests, ADragInTheGraphIsOneChangeForTheHost) {
    const double before = Bands().GetLimit(0).value.GetNormalized();
    user.Move(InGraph(before, 0.6));
    user.Press();
    for (int32_t step = 1; step <= 3; ++step)
        user.Move(InGraph(before + 0.02 * step, 0.6));
    EXPECT_EQ(host.begunEdits, 1);
    EXPECT_TRUE(host.isHeld);
    user.Release();
    EXPECT_FALSE(host.isHeld);
    EXPECT_NEAR(Bands().GetLimit(0).value.GetNormalized(), before + 0.06, 0.01);
    const int32_t limit = plugin.GetParameters().Find(Bands().GetLimit(0))->GetFirstIndex();
    EXPECT_EQ(std::count(host.changed.begin(), host.changed.end(), limit), 3);
}

// Modulators move parameters away from the values that are set, and controls show that. An edit must begin at
// the set value, as without modulation.
TEST_F(FrameTests, EditsBeginAtTheSetValueAndNotAtTheModulatedOne) {
    RConfiguration::SetConfirmationEnabled(false);
    const RPluginParameter &feedback = FindParameter(0, "feedback"), &mode = FindParameter(0, "DelayMode");
    const auto getIndex = [&](const RPluginParameter& parameter) {
        return plugin.GetParameters().Find(parameter)->GetFirstIndex();
    };
    const std::pair<int32_t, double> targets[] = {
        {played.Find("Band limit 2"), 0.4},
        {played.Find("Band gain 1"), 0.2},
        {played.Find("Band panorama 1"), 0.2},
        {getIndex(feedback), 0.9},
        {getIndex(mode), 1},
        {played.Find("MultiParameter 1"), 0.9},
        {played.Find("LFO 1 - Enabled"), 1},
        {played.Find("LFO 1 - Frequency"), 0.9},
        {played.Find("LFO 1 - Value"), 0.9},
        {played.Find("LFO 1 - Shape - Shape"), 0.9},
    };
    RLFO& modulator = modulation.modulators[3];
    modulation.Change([&] {
        for (const auto& [index, value] : targets) {
            RLFOParameter& target = modulator.Append();
            target.target.Set(plugin, index);
            target.rangeMode = RRangeMode::Interval;
            target.value.value.Set(value);
            target.maxValue.value.Set(value);
        }
        modulator.settings[RLFOSettings::Enabled].value.Set(1);
        modulation.modulators[0].SetTarget(0, played.Find("Dry"));
        modulation.modulators[0][0].isEnabled = true;
    });
    RXMLItem settings("settings");
    plugin.SaveSettings(settings);

    const auto turn = [&](RPoint place) {
        user.Move(place);
        user.Wheel(1);
    };
    const auto getRow = [&](const char* name) {
        return On(EditorTest::Get(*FindWindow("ModulatorEditor1"), RString::FromCText(name)));
    };
    const double limit = Bands().GetLimit(0).value.GetNormalized();
    const struct {
        const char* name;
        std::function<void()> edit;
        bool isChange = true;
    } edits[] = {
        {"the gain of a band", [&] { turn(InGraph(0.1, 0.3)); }},
        {"its panorama",
         [&] {
             plugin.ChangeMix([](RMixSettings& mix) { mix.isEditingPanorama = true; });
             user.Settle();
             turn(InGraph(0.1, 0.3));
         }},
        {"a limit beside one that is moved",
         [&] {
             user.Move(InGraph(limit, 0.3) - RPoint{1, 0});
             user.Press();
             user.Move(InGraph(limit + 0.2, 0.3) - RPoint{1, 0});
             user.Release();
         }},
        {"a knob", [&] { turn(On(*Panel(0).FindControl(feedback))); }},
        {"a choice", [&] { turn(On(*Panel(0).FindControl(mode))); }},
        {"a text that is only confirmed",
         [&] {
             auto& knob = dynamic_cast<RControlValue&>(*Panel(0).FindControl(feedback));
             knob.AskForText(*knob.GetValue());
             user.Settle();
             user.Key(RKey::Enter);
         },
         false},
        {"a multiparameter", [&] { turn(On(EditorTest::Get(Get("multiparam0"), "value"))); }},
        {"a switch", [&] { ClickOnce(Get("enable0")); }},
        {"a setting of a modulator",
         [&] {
             ClickOnce(Get("lfo0"));
             turn(getRow("Frequency"));
         }},
        {"a range", [&] { turn(getRow("Value")); }},
        {"a waveform", [&] { turn(getRow("Shape")); }},
    };
    for (const auto& [name, edit, isChange] : edits) {
        SCOPED_TRACE(name);
        std::vector<double> set[2];
        for (const bool isModulated : {false, true}) {
            plugin.LoadSettings(settings);
            if (isModulated) played.Play(MakeTone(440, 480));
            user.Advance(1000);
            ASSERT_EQ(plugin.GetCurrent(getIndex(feedback)) != feedback.value.GetNormalized(), isModulated);
            const std::vector<double> before = plugin.GetUserValues();
            edit();
            user.Settle();
            set[isModulated] = plugin.GetUserValues();
            EXPECT_EQ(set[isModulated] != before, isChange);
            if (!isModulated) continue;
            for (const auto& [index, value] : targets)
                EXPECT_NEAR(plugin.GetCurrent(index), value, 1e-9) << "the modulator still has it";
        }
        for (size_t index = 0; index < set[0].size(); ++index)
            EXPECT_NEAR(set[true][index], set[false][index], 1e-9)
                << plugin.GetParameterID(static_cast<int32_t>(index));
    }
}

// While a question or an edit is open, MIDI may select another slot.
TEST_F(FrameTests, AnAnswerAppliesOnlyToTheSettingsItWasAskedFor) {
    const RPluginParameter& feedback = FindParameter(0, "feedback");
    FindParameter(0, "feedback").value.SetNormalized(0.9);
    std::vector<double> after;
    RString answer;
    user.Later([&] {
        plugin.SelectSlot(plugin.GetSlot() + 1);
        after = plugin.GetUserValues();
        user.Later([&] {
            answer = GetText(EditorTest::Get(*RWindow::GetAll().back(), "Info"));
            user.Key(RKey::Escape);
        });
        Click(*Find(*RWindow::GetAll().back(), "Yes"));
    });
    ClickCaption(Panel(0), "reset");
    user.Settle();
    EXPECT_EQ(plugin.GetUserValues(), after);
    EXPECT_EQ(answer, RStaleAnswerGuard::GetStaleMessage());

    const int32_t slot = plugin.GetSlot();
    auto& knob = dynamic_cast<RControlValue&>(*Panel(0).FindControl(feedback));
    knob.AskForText(*knob.GetValue());
    RWindow& prompt = *FindWindow("EditDialog");
    const auto enter = [&] {
        dynamic_cast<REditTextDialog&>(prompt).GetEditor().SetText("-7 dB");
        user.Key(RKey::Enter);
        user.Settle();
        return plugin.GetParameterValueName(plugin.GetParameters().Find(feedback)->GetFirstIndex());
    };
    plugin.SelectSlot(7);
    EXPECT_NE(enter(), "-7.00 dB");
    ASSERT_TRUE(FindWindow("EditDialog")) << "his text is not lost";
    plugin.SelectSlot(slot);
    EXPECT_EQ(enter(), "-7.00 dB");
}

TEST_F(FrameTests, LinkedBandsAndTheAltKeyChangeAllBands) {
    const auto turn = [&](uint8_t keys) {
        user.Hold(keys);
        user.Move(On(*Panel(0).FindControl(FindParameter(0, "feedback"))));
        user.Wheel(1);
        user.Hold(0);
        user.Settle();
    };
    const auto get = [&](int32_t band) { return FindParameter(band, "feedback").value.Get(); };
    const double usual = get(0);
    turn(0);
    EXPECT_NE(get(0), usual);
    EXPECT_EQ(get(2), usual);
    turn(RSystemEvent::Alt);
    EXPECT_EQ(get(1), get(0));
    EXPECT_EQ(get(2), get(0));
    ClickCaption(Panel(0), "link");
    turn(0);
    EXPECT_EQ(get(2), get(0));
}

TEST_F(FrameTests, EachKindOfChangeOfALinkedBandChangesAllBands) {
    RConfiguration::SetConfirmationEnabled(false);
    const ClipboardTurn turn;
    const auto get = [&] {
        std::vector<double> values;
        for (int32_t band = 0; band < Bands().Count(); ++band)
            values.push_back(FindParameter(band, "feedback").value.Get());
        return values;
    };
    const auto expectAll = [&](double value, const char* what) {
        EXPECT_EQ(get(), std::vector<double>(3, value)) << what;
    };
    const double usual = get()[0];
    for (int32_t band = 0; band < 3; ++band)
        FindParameter(band, "feedback").value.SetNormalized(0.9 - 0.1 * band);
    const std::vector<double> before = get();
    ClickCaption(Panel(0), "copy");
    ClickCaption(Panel(0), "link");
    EXPECT_EQ(get(), before);

    user.Hold(RSystemEvent::Alt);
    ClickCaption(Panel(0), "random");
    expectAll(get()[0], "random");
    user.Hold(RSystemEvent::Shift);
    ClickCaption(Panel(0), "random");
    EXPECT_EQ(get(), before) << "undone in all of them";
    user.Hold(0);
    ClickCaption(Panel(0), "paste");
    expectAll(before[0], "paste");
    ClickCaption(Panel(0), "reset");
    expectAll(usual, "reset");
}

TEST_F(FrameTests, SettingsOfABandAreCopiedAndPasted) {
    const ClipboardTurn turn;
    FindParameter(0, "feedback").value.SetNormalized(0.9);
    const double wanted = FindParameter(0, "feedback").value.Get();
    ClickCaption(Panel(0), "copy");
    user.Click(InGraph(0.5, 0.2));
    ClickCaption(Panel(1), "paste");
    EXPECT_EQ(FindParameter(1, "feedback").value.Get(), wanted);
    EXPECT_NE(ReadMessageOf([&] { Click(*Find(Get("container"), "paste")); }), "")
        << "they are those of a band";
    EXPECT_EQ(Bands().Count(), 3);

    Click(*Find(Get("container"), "copy"));
    plugin.SelectSlot(3);
    FindParameter(1, "feedback").value.SetNormalized(0.1);
    EXPECT_NE(ReadMessageOf([&] { ClickCaption(Panel(1), "paste"); }), "") << "they are those of all bands";
    Click(*Find(Get("container"), "paste"));
    EXPECT_EQ(FindParameter(1, "feedback").value.Get(), wanted);
}

TEST_F(FrameTests, RandomSettingsOfABandAreUndoneOnlyInTheirSlot) {
    const auto save = [&] {
        RXMLItem settings("settings");
        plugin.SaveSettings(settings);
        return Write(settings);
    };
    const auto press = [&](uint8_t keys) {
        user.Hold(keys);
        ClickCaption(Panel(0), "random");
        user.Hold(0);
    };
    const auto before = save();
    press(RSystemEvent::Alt);
    const auto randomized = save();
    EXPECT_NE(randomized, before);
    plugin.SelectSlot(1);
    FindParameter(0, "feedback").value.SetNormalized(0.9);
    const auto other = save();
    press(RSystemEvent::Shift);
    EXPECT_EQ(save(), other);
    plugin.SelectSlot(0);
    press(RSystemEvent::Shift);
    EXPECT_EQ(save(), before);

    press(RSystemEvent::Alt);
    RXMLItem song("song");
    played->Store(RStoreContext::Save(song));
    played->Store(RStoreContext::Load(song));
    const auto loaded = save();
    press(RSystemEvent::Shift);
    EXPECT_EQ(save(), loaded) << "it belongs to the song before";
}

TEST_F(FrameTests, TheButtonAHSwitchesBetweenTheLastTwoSlots) {
    for (const int32_t expected : {1, 0, 1}) {
        user.Advance(1000);
        Click(Get("AH"));
        EXPECT_EQ(plugin.GetSlot(), expected);
        EXPECT_EQ(dynamic_cast<RIndexChoice&>(Get("presets")).GetSelection(), expected);
    }
    plugin.SelectSlot(5);  // like a MIDI program change
    user.Settle();
    EXPECT_EQ(dynamic_cast<RIndexChoice&>(Get("presets")).GetSelection(), 5);
}

TEST_F(FrameTests, ASlotWithFewerBandsDoesNotChangeTheSelectionOfOthers) {
    auto& bands = dynamic_cast<RBandEditor&>(Get("band editor"));
    plugin.ChangeBands([](RBands& all) { all.SetDefault(6); });
    user.Settle();
    bands.Select(4);
    for (const int32_t expected : {2, 4}) {
        user.Advance(1000);
        Click(Get("AH"));
        EXPECT_TRUE(IsSelected(expected)) << expected;
    }
}

TEST_F(FrameTests, BypassIsTheSameInTheHostAndInTheTitle) {
    ClickCaption(*editor, "Bypass");
    EXPECT_TRUE(plugin.IsBypassed());
    EXPECT_TRUE(host.isBypassed);
    plugin.SetBypass(false);
    user.Advance(50);
    EXPECT_FALSE(GetCaptionButton(*editor, "Bypass").IsSwitched());
}

TEST_F(FrameTests, MetersAreDarkWhileNothingIsProcessed) {
    const auto& bar = dynamic_cast<const RBarMeter&>(EditorTest::Get(Get("Out"), "Channel0"));
    played.Play(MakeTone(440, 12000));
    user.Advance(100);
    EXPECT_GT(bar.ranges[0].to, 0.3);
    plugin.SetBypass(true);
    played.Play(MakeTone(440, 12000));
    user.Advance(1000);
    EXPECT_LT(bar.ranges[0].to, 0.01);
    plugin.SetBypass(false);
    played.Play(MakeTone(440, 12000));
    user.Advance(100);
    EXPECT_GT(bar.ranges[0].to, 0.3);
}

TEST_F(FrameTests, PanicReportsTheLatencyAgain) {
    const int32_t before = host.latencyReports;
    ClickCaption(*editor, "Panic");
    EXPECT_EQ(host.latencyReports, before + 1);
}

TEST_F(FrameTests, TheTitleNamesTheChannelMode) {
    const auto read = [&] { return GetText(GetCaptionButton(*editor, "ChannelMode")); };
    EXPECT_EQ(read(), "L+R");
    ClickCaption(*editor, "ChannelMode");
    ChooseFromMenu("Mid + Side");
    EXPECT_EQ(plugin.GetProcessingChoices().channelMode, RChannelMode::MonoStereo);
    EXPECT_EQ(read(), "M+S");
}

// The song keeps its setting for hosts that have these channels.
TEST_F(FrameTests, ASongInSurroundStaysSoInHostsWithoutItsChannels) {
    RXMLItem song("settings");
    plugin.Store(RStoreContext::Save(song));
    song.SetAttribute("ChannelMode", "Surround");
    song.SetAttribute("SurroundChannelsEnable", "11101111");
    plugin.Store(RStoreContext::Load(song));
    user.Advance(50);
    EXPECT_EQ(GetText(GetCaptionButton(*editor, "ChannelMode")), "7.1");
    RXMLItem saved("settings");
    plugin.Store(RStoreContext::Save(saved));
    EXPECT_EQ(saved.GetAttribute("ChannelMode"), "Surround");
    EXPECT_EQ(saved.GetAttribute("SurroundChannelsEnable"), "11101111");
}

TEST_F(FrameTests, TheEditorOpensInEachModeWithoutDuplicateControls) {
    const size_t buttons = editor->GetCaptionButtons().size();
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Buttons, REditorMode::Knobs}) {
        RConfiguration::SetEditorMode(mode);
        editor->Rebuild();
        user.Settle();
        EXPECT_EQ(editor->GetCaptionButtons().size(), buttons);
        EXPECT_EQ(dynamic_cast<RTracker*>(&Get("DryWet.Editor")) != nullptr, mode == REditorMode::Sliders);
        EXPECT_GE(editor->GetSize().height, editor->GetMinimalWindowSize().height);
    }
}

TEST_F(FrameTests, AnotherModeKeepsTheSize) {
    editor->SetSize({1100, 900});
    RConfiguration::SetEditorMode(REditorMode::Buttons);
    editor->Rebuild();
    EXPECT_EQ(editor->GetSize(), (RSize{1100, 900}));
}

// This doesn't apply if the user has chosen a size.
TEST_F(FrameTests, AnotherModeKeepsTheHeightOfTheGraph) {
    const int32_t height = Get("bands").GetSize().height;
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Buttons, REditorMode::Knobs}) {
        RConfiguration::SetEditorMode(mode);
        editor->Rebuild();
        EXPECT_EQ(Get("bands").GetSize().height, height);
    }
}

// At twice the size, the editor would be higher than the screen.
TEST_F(FrameTests, TheEditorIsLowEnoughForTheHostsTitle) {
    for (const char* const factor : {"2", "1"}) {
        for (const RString& name : {RString("ResizeX"), RString("ResizeY")})
            realStyle->GetDefinition().SetAttribute(name, RString::FromUTF8(factor));
        realStyle->LoadDefinition();
        Open();
        EXPECT_LT(editor->GetSize().height, RWindows::GetSystem().GetWorkArea().Height() - 50) << factor;
    }
}

// A level that is muted for a comparison is audible again when the other button is pressed, and must never
// stay muted without a visible button.
TEST_F(FrameTests, TheTwoHoldButtonsOfALevelExcludeEachOther) {
    const RMixSettings::Level& wet = plugin.GetMix().wet;
    Click(Get("DryWet.EditorOff"));
    EXPECT_EQ(wet.Get(), 0);
    Click(Get("DryWet.EditorFull"));
    EXPECT_EQ(wet.Get(), 1);
    EXPECT_FALSE(wet.hold.isOff);
    user.Advance(1000);
    Click(Get("DryWet.EditorFull"));
    EXPECT_FALSE(wet.hold.isFull);
}

TEST_F(FrameTests, TheHelpOfTheHoldButtonsNamesTheirLevel) {
    EXPECT_GE(Get("DryWet.EditorOff").GetHelp().FindNoCase("<name>0% button</name>"), 0);
    EXPECT_GE(Get("DryWet.EditorFull").GetHelp().FindNoCase("virtually 100%."), 0);
}

// Other products put their pages into the same folder.
TEST_F(FrameTests, TheDocumentationIsFoundByTheNameOfTheProduct) {
    RString opened;
    RShell::UseForTests([&](const std::u16string& target) { opened = RString::FromWideText(target); });
    RShowDocumentation(*editor);
    RShell::UseForTests();
    EXPECT_EQ(opened, disk / "userdata/Talvore/Documentations/Varnelle/Varnelle_documentation.htm");
}

TEST_F(FrameTests, SettingTheOutputGainMatchesTheInputLevel) {
    played.Set("Wet", "0");
    played.Set("Input gain", "-12");
    const size_t windowCount = RWindow::GetAll().size();
    const std::function<void()> play = [&] {
        constexpr int32_t milliseconds = 100;
        played.Play(MakeTone(1000, 48 * milliseconds));
        user.Advance(milliseconds);
        if (dynamic_cast<RMessageDialogWindow*>(RWindow::GetAll().back())) return user.Key(RKey::Escape);
        if (RWindow::GetAll().size() > windowCount) user.Later(play);
    };
    user.Later(play);
    Click(Get("SetAGC"));
    EXPECT_EQ(RWindow::GetAll().size(), windowCount);
    EXPECT_NEAR(plugin.GetMix().outputGain.value.Get(), 12, 0.3);
    plugin.ReportEdit(0);
    EXPECT_EQ(host.saveRequests, 0) << "for the host, the new gain is the only change";
    const double measuredGain = plugin.GetAutoGain();
    played.Play(MakeTone(1000, 48000));
    EXPECT_EQ(plugin.GetAutoGain(), measuredGain) << "the measurement is over";

    user.Later([&] {
        plugin.SelectSlot(1);  // like a MIDI program change
        play();
    });
    user.Advance(1000);
    Click(Get("SetAGC"));
    EXPECT_EQ(plugin.GetSlot(), 1);
    EXPECT_EQ(plugin.GetMix().outputGain.value.Get(), 0) << "it was not for this one";

    // Songs that are saved or loaded meanwhile keep their own switch.
    RXMLItem song("settings");
    user.Later([&] {
        plugin.Store(RStoreContext::Save(song));
        EXPECT_EQ(song.GetAttribute("AGC"), "0");
        song.SetAttribute("AGC", "1");
        plugin.Store(RStoreContext::Load(song));
        play();
    });
    user.Advance(1000);
    Click(Get("SetAGC"));
    EXPECT_TRUE(plugin.GetProcessingChoices().isAutoGainOn);
}

// Each preset plays for some seconds. Afterwards, the settings from before must be back, even after Cancel.
TEST_F(FrameTests, MeasuringAllPresetsKeepsTheCurrentSettings) {
    const auto measure = [&](bool isCancelled) {
        const size_t windowCount = RWindow::GetAll().size();
        const std::function<void()> play = [&] {
            constexpr int32_t milliseconds = 100;
            played.Play(MakeTone(1000, 48 * milliseconds));
            user.Advance(milliseconds);
            if (RWindow::GetAll().size() <= windowCount) return;
            RWindow& last = *RWindow::GetAll().back();
            user.Later(play);
            if (dynamic_cast<RMessageDialogWindow*>(&last))
                last.CloseWithResult(RModalValue::Yes);
            else if (isCancelled && played.Get("Wet") == "20.0%")
                Find(last, "cancel")->Click({});
        };
        user.Hold(RSystemEvent::Control | RSystemEvent::Alt | RSystemEvent::Shift);
        user.Later(play);
        Click(Get("SetAGC"));
        user.Hold(0);
        user.Advance(1000);
    };
    for (const char* const wet : {"10%", "20%"}) {
        played.Set("Wet", wet);
        plugin.GetPresets().AddCurrentAsPreset(RString::FromCText(wet));
    }
    played.Set("Wet", "30%");
    for (const bool isCancelled : {false, true}) {
        measure(isCancelled);
        EXPECT_EQ(played.Get("Wet"), "30.0%") << isCancelled;
        EXPECT_EQ(played.Get("Output gain"), "0.00 dB");
    }
}

// Whatever is open or being dragged, nothing may refer to a deleted band afterwards.
TEST_F(FrameTests, ASongCanBeLoadedDuringADrag) {
    RXMLItem song("settings");
    plugin.ChangeBands([](RBands& bands) { bands.SetDefault(1); });
    plugin.Store(RStoreContext::Save(song));
    plugin.ChangeBands([](RBands& bands) { bands.SetDefault(6); });
    user.Settle();
    user.Click(InGraph(0.95, 0.2));
    EXPECT_TRUE(IsSelected(5));
    user.Move(InGraph(Bands().GetLimit(4).value.GetNormalized(), 0.6));
    user.Press();
    user.Move(InGraph(0.9, 0.6));
    EXPECT_TRUE(plugin.Store(RStoreContext::Load(song)));
    user.Move(InGraph(0.8, 0.6));
    user.Release();
    user.Settle();
    EXPECT_EQ(Bands().Count(), 1);
    EXPECT_TRUE(IsSelected(0));
}

// --- Anything at any time ---------------------------------------------------------------------------------

// The user presses random controls, while the host loads songs, closes the editor and deletes things, even
// while a question waits for its answer.
class HostileEditorTests : public FrameTests {
protected:
    int32_t Pick(int32_t count) { return static_cast<int32_t>(random() % static_cast<uint32_t>(count)); }

    const RControl& PickControl() {
        const RControl* control = editor.get();
        while (!control->GetChildren().empty() && Pick(8) > 0)
            control = control->GetChildren()[static_cast<size_t>(
                Pick(static_cast<int32_t>(control->GetChildren().size())))];
        return *control;
    }
    // Closes all other windows without using them, because some of them delete files.
    void CloseOthers() const {
        const std::vector<RWindow*> all = RWindow::GetAll();
        for (const RControlPointer<RWindow>& other :
             std::vector<RControlPointer<RWindow>>(all.begin(), all.end()))
            if (other && other.Get() != editor.get() && !dynamic_cast<RMenu*>(other.Get()))
                other->CloseWindow();
    }
    void Use() {
        CloseOthers();
        constexpr uint8_t buttons[] = {RSystemEvent::LeftButton, RSystemEvent::LeftButton,
                                       RSystemEvent::RightButton};
        constexpr uint8_t keys[] = {0, 0, 0, RSystemEvent::Control, RSystemEvent::Alt, RSystemEvent::Shift};
        user.Hold(keys[Pick(6)]);
        if (Pick(3) > 0) user.Move(On(PickControl()));
        const uint8_t button = buttons[Pick(3)];
        switch (Pick(7)) {
            case 0:
                return user.Wheel(Pick(3) - 1);
            case 1:
                return user.Press(button);
            case 2:
                return user.Release(button);
            case 3:
                return user.Advance(Pick(200));
            case 4:
                return user.Key(std::array{RKey::Tab, RKey::Enter, RKey::Escape,
                                           RKey::Down}[static_cast<size_t>(Pick(4))]);
            default:
                return user.Click(user.GetCursorScreenPosition(), button);
        }
    }
    void Act() {
        switch (Pick(9)) {
            case 0:
                return void(plugin.Store(RStoreContext::Load(song)));
            case 1:
                return plugin.SelectSlot(Pick(8));
            case 2:
                return plugin.ChangeBands([&](RBands& bands) { bands.SetDefault(1 + Pick(6)); });
            case 3:
                return plugin.SetParameter(Pick(plugin.GetParameterCount()), Pick(101) / 100.0);
            case 4:
                RConfiguration::SetEditorMode(static_cast<REditorMode>(Pick(3)));
                return editor->Rebuild();
            case 5:
                editor->CloseWindow();
                editor->Stop();
                editor->Start();
                return editor->ShowWindow();
            case 6:
                editor->CloseWindow();
                return Open();
            default:
                return void(played.Play(MakeTone(500, 480)));
        }
    }
    void Answer() {
        user.Later([this] { Answer(); });
        if (Pick(4) == 0) Act();
        const bool isMessage = Find(*RWindow::GetAll().back(), "Info");
        user.Key(isMessage && Pick(2) ? RKey::Enter : RKey::Escape);
        user.Advance(100);
    }

    std::mt19937 random;
    RXMLItem song{RString("settings")};
};

TEST_F(HostileEditorTests, NothingBreaks) {
    plugin.Store(RStoreContext::Save(song));
    Answer();
    for (uint32_t seed = 1; seed <= 8; ++seed) {
        random.seed(seed);
        for (int32_t step = 0; step < 150; ++step) {
            if (Pick(8) == 0) Act();
            Use();
        }
        user.Hold(0);
        for (const uint8_t button : {RSystemEvent::LeftButton, RSystemEvent::RightButton})
            user.Release(button);
        user.Settle();
        EXPECT_FALSE(host.isHeld) << seed;
    }
}

TEST_F(FrameTests, AnEffectWithoutBandsHasAnEditor) {
    PlayedEcho echo;
    RCustomEditor alone(*echo);
    alone.ShowWindow();
    EXPECT_FALSE(Find(alone, "bands"));
    const RControl& effect = *Find(alone, "MainPluginParameters");
    EXPECT_TRUE(effect.IsShown());
    EXPECT_LT(effect.GetScreenPosition().y, Find(alone, "LFOs")->GetScreenPosition().y);

    const RString before = echo.Get("Tap 1 - Delay");
    user.Hold(RSystemEvent::Alt);
    ClickCaption(alone, "random");
    EXPECT_NE(echo.Get("Tap 1 - Delay"), before);
    user.Hold(RSystemEvent::Shift);
    ClickCaption(alone, "random");
    EXPECT_EQ(echo.Get("Tap 1 - Delay"), before);
    user.Hold(0);

    RSettingsWindow settings(&alone, *echo);
    settings.ShowWindow();
    EXPECT_TRUE(Find(settings, "Channel"));
    EXPECT_FALSE(Find(settings, "Crossover")) << "there are no bands";
}

// --- A simple editor for active presets --------------------------------------------------------------------

class ActivePresetsTests : public EditorTest {
protected:
    static void WritePresets(int32_t more = 0) {
        RXMLItem settings("settings"), file("presets");
        RTalvoreAudioEffectPlugin().SaveSettings(settings);
        for (const char* const name : {"Hall", "A < B", "Tape memories of a very long summer"}) {
            RXMLItem& preset = *file.AppendSubItem("Preset");
            preset.SetAttribute("Name", RString::FromCText(name));
            preset.SetXMLValue(settings, true);
        }
        for (int32_t preset = 0; preset < more; ++preset)
            file.AppendSubItem("Preset")->SetAttribute("Name", RString::FromInteger(preset));
        file.SaveToFile(RFile::CombinePath(RFile::GetSystemPath(RFile::UserData), "Varnellepresets.active"));
    }
};

TEST_F(ActivePresetsTests, ManyPresetsAreScrolled) {
    WritePresets(40);
    RTalvoreAudioEffectPlugin presented;
    RCustomEditor editor(presented);
    editor.ShowWindow();
    auto& names = dynamic_cast<RIndexChoice&>(*Find(editor, "Selector"));
    EXPECT_GE(names.GetItemRect(42).Height(), 40);
    EXPECT_LT(editor.GetSize().height, names.GetSize().height);
}

TEST_F(ActivePresetsTests, TheSimpleEditorShowsTheirNamesOrTheWholeEditor) {
    WritePresets();
    RTalvoreAudioEffectPlugin presented;
    RCustomEditor editor(presented);
    editor.ShowWindow();
    auto& names = dynamic_cast<RIndexChoice&>(*Find(editor, "Selector"));
    EXPECT_EQ(names.GetItemCount(), 3);
    EXPECT_FALSE(Find(editor, "bands")->IsShown());
    user.Click(names.GetScreenPosition() + names.GetItemRect(1).Center());
    EXPECT_EQ(presented.GetActivePresets().current, 1);
    Click(*Find(editor, "Edit"));
    EXPECT_TRUE(Find(editor, "bands")->IsShown());
    EXPECT_FALSE(names.IsShown());
    presented.LoadActivePreset(2);
    user.Settle();
    EXPECT_TRUE(names.IsShown());
    EXPECT_EQ(names.GetSelection(), 2);
}

}  // namespace
