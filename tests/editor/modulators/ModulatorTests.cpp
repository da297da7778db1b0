// Tests of the modulators in the editor: four buttons, a menu for all of them, and a window for each.
#include <random>
#include <thread>

#include "../EditorTest.h"
#include "adapter/RModulatorPresets.h"
#include "editor/modulators/RModulatorRow.h"
#include "editor/modulators/RModulatorWindow.h"
#include "gui/controls/RDrawerUsingStyle.h"
#include "gui/forms/RParameterRows.h"
#include "module/RConfiguration.h"
#include "streams/ClipboardTurn.h"

namespace {

using enum RLFOSettings::Name;

class ModulatorTests : public EditorTest {
protected:
    ModulatorTests() {
        RAddModulatorRow(*part, plugin);
        part->ShowWindow();
        part->SetScreenPosition({});  // beside the windows that it opens
    }

    RLFO& GetModulator(int32_t index) { return modulation.modulators[static_cast<size_t>(index)]; }
    void Aim(RLFO& modulator, const char* parameter) {
        modulation.Change([&] {
            modulator.SetTarget(0, played.Find(parameter));
            modulator[0].isEnabled = true;
        });
    }
    void SetMode(int32_t index, RLFOMode mode) {
        modulation.Change([&] { GetModulator(index).SetMode(mode); });
        user.Settle();
    }

    static RWindow* FindEditor(int32_t index) {
        return FindWindow("ModulatorEditor" + RString::FromInteger(index + 1));
    }
    RWindow& Open(int32_t index) {
        ClickOnce(Get("lfo" + RString::FromInteger(index)));
        return *FindEditor(index);
    }
    static RTabSet& GetTabs(const RWindow& edited) { return dynamic_cast<RTabSet&>(Get(edited, "Mode")); }
    static const RControl& GetPage(const RWindow& edited) {
        for (const RControl* const page : Get(edited, "CRight").GetChildren())
            if (page->IsVisible() && page != &GetTabs(edited)) return *page;
        throw std::runtime_error("There is no page");
    }
    void Play() { played.Play(MakeTone(440, 12000)); }

    const int32_t feedback = played.Find("Band 1 - Tap 1 - Feedback");
};

TEST_F(ModulatorTests, SwitchingAModulatorOffRestoresItsTargets) {
    Aim(GetModulator(2), "Band 1 - Tap 1 - Feedback");
    const double before = plugin.GetCurrent(feedback);
    ClickOnce(Get("enable2"));
    Play();
    EXPECT_NE(plugin.GetCurrent(feedback), before);
    ClickOnce(Get("enable2"));
    EXPECT_EQ(plugin.GetCurrent(feedback), before);
    const int32_t power = plugin.GetParameters().Find(GetModulator(2).settings[Enabled])->GetFirstIndex();
    EXPECT_EQ(host.changed, std::vector({power, power}));
    EXPECT_FALSE(FindEditor(2)) << "the box is no button";
}

// The value is the same each time that the modulator is switched on.
TEST_F(ModulatorTests, ControlsShowWhatASteadyModulatorSets) {
    SetMode(0, RLFOMode::Envelope);
    Aim(GetModulator(0), "LFO 2 - Frequency");
    const RRow row = RParameterRows(*part, plugin).Add(*part, GetModulator(1).settings[Frequency]);
    const RString released = GetText(row.control);
    plugin.GetParameterNotifier().Start();
    for (int32_t time = 0; time < 2; ++time) {
        ClickOnce(Get("enable0"));
        while (GetText(row.control) == released) {
            Play();
            user.Settle();
        }
        ClickOnce(Get("enable0"));
        user.Settle();
        EXPECT_EQ(GetText(row.control), released);
    }
    plugin.GetParameterNotifier().Stop();
}

TEST_F(ModulatorTests, AModulatorLearnsTheControlsThatTheUserMoves) {
    Open(0);
    ClickOnce(Get("lfo0"), RSystemEvent::RightButton);
    ChooseFromMenu("Learn");
    EXPECT_FALSE(FindEditor(0));
    EXPECT_EQ(GetText(Get("lfo0")), "REC");
    for (const double value : {0.3, 0.2, 0.6})
        plugin.SendAutomation(feedback, value);
    ClickOnce(Get("lfo0"));
    EXPECT_EQ(GetText(Get("lfo0")), "Modulator 1");
    EXPECT_FALSE(FindEditor(0));
    ASSERT_EQ(GetModulator(0).Count(), 1);
    const RLFOParameter& target = GetModulator(0)[0];
    EXPECT_EQ(target.target.GetIndex(), feedback);
    EXPECT_EQ(target.GetRange().value, 0.2);
    EXPECT_EQ(target.GetRange().maxValue, 0.6);
}

TEST_F(ModulatorTests, CommandsOfTheMenuChangeAllModulators) {
    const auto choose = [&](const RString& command) {
        ClickOnce(Get("LFOMenu"));
        ChooseFromMenu(command);
    };
    Aim(GetModulator(0), "Band 1 - Tap 1 - Feedback");
    const double before = plugin.GetCurrent(feedback);
    GetModulator(0).settings[Enabled].value.Set(1);
    Play();
    choose("Enable modulators");
    EXPECT_EQ(plugin.GetCurrent(feedback), before);
    Play();
    EXPECT_EQ(plugin.GetCurrent(feedback), before);
    choose("Enable modulators");
    Play();
    EXPECT_NE(plugin.GetCurrent(feedback), before);

    const auto isAimedAt = [&](const char* text) {
        for (const RLFO& modulator : modulation.modulators)
            for (const RLFOParameter& target : modulator.GetTargets())
                if (target.target.GetIdentifier().FindNoCase(RString::FromCText(text)) >= 0) return true;
        return false;
    };
    for (const auto& [command, text] : {std::pair("Randomize band limits", "Band limit"),
                                        {"Randomize band gains", "Band gain"},
                                        {"Randomize band panorama", "Band panorama"}}) {
        choose(RString::FromCText(command));
        EXPECT_TRUE(isAimedAt(text)) << text;
    }
}

// Turning the wheel over a control must change only the setting that belongs to it.
TEST_F(ModulatorTests, EachControlHasItsOwnSetting) {
    struct Case {
        RLFOMode mode;
        const char* panel;
        const char* control;
        RLFOSettings::Name setting;
    };
    using enum RLFOMode;
    constexpr Case cases[] = {{Normal, "Frequency", "Frequency", Frequency},
                              {Follower, "Follower", "Attack", FollowerAttack},
                              {Follower, "Follower", "Release", FollowerRelease},
                              {Follower, "Follower", "Hold", FollowerHold},
                              {Follower, "Follower", "RMSLength", FollowerRMSLength},
                              {Follower, "Follower", "LevelMin", FollowerLevelMin},
                              {Follower, "Follower", "LevelMax", FollowerLevelMax},
                              {Follower, "Follower", "LFOAmount", FollowerLFOModulation},
                              {Follower, "Follower", "Threshold", FollowerThreshold},
                              {Follower, "Follower", "Phase", FollowerPhase},
                              {Follower, "Follower", "Interval", FollowerIntervalSize},
                              {Follower, "BandPass", "Minimum", FollowerBandPassMin},
                              {Follower, "BandPass", "Maximum", FollowerBandPassMax},
                              {Follower, "BandPass", "Q", FollowerBandPassQ},
                              {Envelope, "Envelope", "Threshold On", EnvelopeThresholdOn},
                              {Envelope, "Envelope", "Threshold Off", EnvelopeThresholdOff},
                              {Envelope, "Envelope", "RMSLength", EnvelopeRMSLength},
                              {Envelope, "Envelope", "LFOAmount", EnvelopeLFOModulation},
                              {Envelope, "Envelope", "Phase", EnvelopePhase},
                              {Envelope, "Envelope", "Interval", EnvelopeIntervalSize},
                              {Random, "Random", "Speed", RandomizerSpeed},
                              {Random, "Random", "Smoothness", RandomizerSmoothness},
                              {Random, "Random", "LFOAmount", RandomizerLFOModulation},
                              {Random, "Random", "Phase", RandomizerPhase},
                              {Random, "Random", "Interval", RandomizerIntervalSize},
                              {Pitch, "Pitch", "MinFrequency", PitchMinFrequency},
                              {Pitch, "Pitch", "MaxFrequency", PitchMaxFrequency},
                              {Pitch, "Pitch", "LFOAmount", PitchLFOModulation},
                              {Pitch, "Detector", "MinFrequencyRec", PitchMinFrequencyRec},
                              {Pitch, "Detector", "MaxFrequencyRec", PitchMaxFrequencyRec},
                              {Pitch, "Detector", "Stabilization", PitchStabilization},
                              {Pitch, "Detector", "Speed", PitchSpeed},
                              {Pitch, "Detector", "Accuracy", PitchAccuracy},
                              {Pitch, "Detector", "Threshold", PitchThreshold},
                              {Pitch, "Shift", "Octaves", PitchShiftOctaves},
                              {Pitch, "Shift", "Semitones", PitchShiftSemitones},
                              {Pitch, "Shift", "Cents", PitchShiftCents},
                              {Pitch, "Auto-tune", "Speed", PitchAutoTuneSpeed},
                              {Pitch, "Auto-tune", "Depth", PitchAutoTuneDepth}};
    RLFO& modulator = GetModulator(1);
    modulator.follower.isProjected = modulator.envelope.isProjected = modulator.randomizer.isProjected =
        modulator.pitch.isAutoTuned = true;
    for (const REditorMode mode : {REditorMode::Sliders, REditorMode::Knobs, REditorMode::Buttons}) {
        RConfiguration::SetEditorMode(mode);
        RModulatorWindow edited(nullptr, plugin, 1);
        edited.ShowWindow();
        for (const Case& tested : cases) {
            SCOPED_TRACE(testing::Message()
                         << "mode " << int(mode) << ", " << tested.panel << ", " << tested.control);
            for (int32_t name = 0; name < RLFOSettings::Count; ++name)
                modulator.settings[static_cast<RLFOSettings::Name>(name)].value.SetNormalized(0.5);
            modulation.Change([&] { modulator.SetMode(tested.mode); });
            user.Settle();
            const auto read = [&] {
                std::vector<double> values;
                for (int32_t name = 0; name < RLFOSettings::Count; ++name)
                    values.push_back(modulator.settings.Get(static_cast<RLFOSettings::Name>(name)));
                return values;
            };
            const std::vector<double> before = read();
            const RControl& page = GetPage(edited);
            const RControl* const panel = ControlTest::Find(page, RString::FromCText(tested.panel));
            user.Move(On(Get(panel ? *panel : page, RString::FromCText(tested.control))));
            user.Wheel(1);
            const std::vector<double> after = read();
            for (size_t name = 0; name < before.size(); ++name)
                EXPECT_EQ(before[name] != after[name], name == static_cast<size_t>(tested.setting)) << name;
        }
    }
}

// Old settings can have longer windows than host parameters. These must stay, and the user can choose them,
// too.
TEST_F(ModulatorTests, TheFollowersWindowCanBeLongerThanHostsCanSetIt) {
    RParameterValue& length = GetModulator(0).settings[FollowerRMSLength].value;
    SetMode(0, RLFOMode::Follower);
    RWindow& edited = Open(0);
    const RControl& control = Get(edited, "RMSLength");
    length.SetBeyondLimits(0.05);
    edited.Refresh();
    EXPECT_EQ(length.Get(), 0.05);
    user.Move(On(control));
    user.Wheel(1);
    EXPECT_GT(length.Get(), 0.05);
}

TEST_F(ModulatorTests, TheWindowFollowsItsModulator) {
    RWindow& edited = Open(0);
    auto& tabs = GetTabs(edited);
    user.Click(tabs.GetScreenPosition() + tabs.GetItemRect(4).Center());
    EXPECT_EQ(GetModulator(0).GetMode(), RLFOMode::Pitch);
    EXPECT_TRUE(Get(edited, "Auto-tune").IsShown());
    SetMode(0, RLFOMode::Normal);
    EXPECT_EQ(tabs.GetSelection(), 0);
    EXPECT_FALSE(Get(edited, "Auto-tune").IsShown());

    RControl& sync = Get(edited, "Sync");
    for (const bool isSynced : {true, false}) {
        ClickCaption(sync, "enabled");
        for (const char* const name : {"High-speed", "PhaseSyncGroup"})
            EXPECT_EQ(Get(edited, RString::FromCText(name)).IsEnabled(), !isSynced) << name;
    }
}

TEST_F(ModulatorTests, TheRangeHasRoomForTheTextsOfAnyTarget) {
    RConfiguration::SetEditorMode(REditorMode::Buttons);
    const RWindow& edited = Open(0);
    const auto& value = dynamic_cast<const RControlContent&>(Get(edited, "Value"));
    RDrawerUsingStyle drawer(value);
    for (const char* const target :
         {"Band 1 - Tap 1 - Panorama", "Band 1 - Max frequency", "Band 1 - Tap 1 - Feedback"}) {
        Aim(GetModulator(0), target);
        for (const double place : {0.0, 0.1, 0.99}) {
            GetModulator(0)[0].value.value.Set(place);
            const RContentDataRef text =
                RContentDataRef::FromText(GetModulator(0)[0].target.GetText(plugin, place));
            EXPECT_LE(text->ComputeSize(drawer).width, value.GetClientRect().Width()) << target << place;
        }
    }
}

// Such a screen has 1080 lines, and a task bar.
TEST_F(ModulatorTests, TheWindowFitsOnAUsualScreenAtOneAndAHalfTimesTheSize) {
    RXMLItem chosen;
    realStyle->StoreSettings(chosen);
    for (const char* const axis : {"ResizeX", "ResizeY"})
        chosen.SetAttribute(RString::FromStaticText(axis), "1.5");
    realStyle->Change(chosen);
    constexpr REditorMode modes[] = {REditorMode::Buttons, REditorMode::Sliders, REditorMode::Knobs};
    for (int32_t index = 0; const REditorMode mode : modes) {
        RConfiguration::SetEditorMode(mode);
        RWindow& edited = Open(index++);  // another one each time, because each remembers its size
        EXPECT_LE(edited.GetSize().height, 1080 - 48) << RGetEnumName(mode);
        edited.CloseWindow();
    }
}

TEST_F(ModulatorTests, TheWaveformIsDrawnWhileOtherModulatorsMoveIt) {
    const auto shape = plugin.GetParameters().FindField(&GetModulator(0).shape.shapePosition);
    modulation.Change([&] {
        GetModulator(1).SetTarget(0, shape->adapter->GetFirstIndex() + shape->index);
        GetModulator(1)[0].isEnabled = true;
        GetModulator(1).settings[Enabled].value.Set(1);
    });
    RWindow& edited = Open(0);
    const auto look = [&, &curve = Get(edited, "Viewer")] {
        const RBitmap picture = user.TakeSnapshot(edited);
        std::vector<RColor> pixels;
        for (int32_t y = 0; y < curve.GetSize().height; ++y) {
            const RColor* const first =
                picture.At(curve.GetWindowPosition().x, curve.GetWindowPosition().y + y);
            pixels.insert(pixels.end(), first, first + curve.GetSize().width);
        }
        return pixels;
    };
    const auto before = look();
    EXPECT_EQ(look(), before);
    plugin.GetParameterNotifier().Start();
    while (look() == before)
        Play();
    plugin.GetParameterNotifier().Stop();
}

TEST_F(ModulatorTests, TheHelpOfTheWaveAmountNamesTheMode) {
    SetMode(0, RLFOMode::Follower);
    const RString help = Get(GetPage(Open(0)), "LFOAmount").GetHelp();
    EXPECT_GE(help.FindNoCase("is added to the follower. With 0% there is only the follower,"), 0);
}

TEST_F(ModulatorTests, TheFollowerHasOneWindowForItsDetector) {
    SetMode(0, RLFOMode::Follower);
    RWindow& edited = Open(0);
    const RControl& button = Get(GetPage(edited), "Advanced");
    for (int32_t time = 0; time < 2; ++time) {
        ClickOnce(button);
        ASSERT_EQ(edited.GetOwnedWindows().size(), 1u);
        edited.Activate();
    }
    RWindow& detector = *edited.GetOwnedWindows().front();
    auto& option = dynamic_cast<RCheckBox&>(Get(detector, "TrueRMS"));
    const bool before = option.IsChecked();
    modulation.Change([&] { GetModulator(0).follower.detection.trueRMS = !before; });
    user.Settle();
    EXPECT_EQ(option.IsChecked(), !before);
}

TEST_F(ModulatorTests, ARandomChangeIsUndoneOnce) {
    RLFO& modulator = GetModulator(0);
    RParameterValue& frequency = modulator.settings[Frequency].value;
    RPresetManager presets = RMakeModulatorPresets(modulation, modulator);
    frequency.Set(0.7);
    for (const RString& name : {RString("Fast"), RString("The same")})  // a mixture needs two presets
        presets.AddCurrentAsPreset(name);
    frequency.Set(0.2);
    Aim(modulator, "Band 1 - Tap 1 - Feedback");

    RWindow& edited = Open(0);
    ClickCaption(edited, "random");
    EXPECT_NEAR(frequency.Get(), 0.7, 1e-6);
    EXPECT_EQ(modulator[0].target.GetIndex(), feedback);
    user.Hold(RSystemEvent::Shift);
    ClickCaption(edited, "random");
    EXPECT_NEAR(frequency.Get(), 0.2, 1e-6);
    frequency.Set(0.3);
    ClickCaption(edited, "random");
    EXPECT_EQ(frequency.Get(), 0.3) << "there is nothing to undo any more";

    user.Hold(0);
    ClickCaption(edited, "random");
    plugin.SelectSlot(1);
    frequency.Set(0.4);
    user.Hold(RSystemEvent::Shift);
    ClickCaption(edited, "random");
    EXPECT_EQ(frequency.Get(), 0.4) << "what there is to undo belongs to another slot";
}

TEST_F(ModulatorTests, AModulatorIsCopiedAndPasted) {
    const ClipboardTurn turn;
    Aim(GetModulator(0), "Band 1 - Tap 1 - Feedback");
    SetMode(0, RLFOMode::Random);
    ClickCaption(Open(0), "ModulatorCopy");
    FindEditor(0)->CloseWindow();
    RWindow& other = Open(3);
    ClickCaption(other, "ModulatorPaste");
    EXPECT_EQ(GetModulator(3).GetMode(), RLFOMode::Random);
    EXPECT_EQ(GetModulator(3)[0].target.GetIndex(), feedback);
    EXPECT_EQ(GetTabs(other).GetSelection(), 3);
}

// The host loads a song, and the user a preset, during a drag.
TEST_F(ModulatorTests, EachWindowStaysWithItsModulatorWhenASongIsLoaded) {
    RXMLItem song("settings"), other("settings");
    plugin.Store(RStoreContext::Save(other));
    for (int32_t index = 0; index < RModulation::modulatorCount; ++index) {
        Aim(GetModulator(index), "Band 1 - Tap 1 - Feedback");
        SetMode(index, static_cast<RLFOMode>(index + 1));
    }
    plugin.Store(RStoreContext::Save(song));
    for (int32_t index = 0; index < RModulation::modulatorCount; ++index)
        Open(index);
    RWindow& last = *FindEditor(3);
    const auto expectModes = [&](bool areTheirs) {
        user.Settle();
        for (int32_t index = 0; index < RModulation::modulatorCount; ++index) {
            const auto& tabs = GetTabs(*FindEditor(index));
            EXPECT_EQ(tabs.GetSelection(), areTheirs ? index + 1 : 0);
        }
    };
    expectModes(true);
    user.Move(On(Get(last, "MinFrequency")));
    user.Press();
    EXPECT_TRUE(plugin.Store(RStoreContext::Load(other)));
    expectModes(false);
    EXPECT_TRUE(plugin.Store(RStoreContext::Load(song)));
    user.Release();
    expectModes(true);
    part.Close();
    EXPECT_FALSE(FindEditor(0));
}

// The user clicks, drags and types at random, while sound plays and songs are loaded.
TEST_F(ModulatorTests, RandomInputIsHarmlessDuringPlayback) {
    RXMLItem song("settings");
    plugin.Store(RStoreContext::Save(song));
    std::atomic<bool> isPlaying = true;
    std::thread sound([&] {
        while (isPlaying)
            played.Play(MakeTone(440, 2400));
    });
    std::mt19937 random(7);
    const auto pick = [&](int32_t count) {
        return static_cast<int32_t>(random() % static_cast<uint32_t>(std::max(count, 1)));
    };
    const auto dismissQuestions = [&](const auto& again) -> void {
        user.Later([&, again] {
            again(again);
            const auto& all = RWindow::GetAll();
            const auto asking =
                std::find_if(all.rbegin(), all.rend(), [](const RWindow* each) { return each->IsDialog(); });
            if (asking != all.rend()) (*asking)->DismissWindow();
        });
    };
    dismissQuestions(dismissQuestions);
    part->closesOnEscape = false;
    for (int32_t step = 0; step < 600; ++step) {
        const int32_t index = pick(RModulation::modulatorCount);
        if (step % 50 == 0) SetMode(index, static_cast<RLFOMode>(pick(REnumCount<RLFOMode>)));
        if (!FindEditor(index)) ClickOnce(Get("lfo" + RString::FromInteger(index)));
        const auto& all = RWindow::GetAll();
        const RWindow& chosen = *all[static_cast<size_t>(pick(static_cast<int32_t>(all.size())))];
        const auto choosePlace = [&, corner = chosen.GetScreenPosition(), size = chosen.GetSize()] {
            return corner + RPoint{pick(size.width), pick(size.height)};
        };
        user.Move(choosePlace());
        user.Press(pick(4) ? RSystemEvent::LeftButton : RSystemEvent::RightButton);
        if (pick(3) == 0) user.Move(choosePlace());
        if (step % 40 == 0) plugin.Store(RStoreContext::Load(song));
        user.Release(RSystemEvent::LeftButton);
        user.Release(RSystemEvent::RightButton);
        user.Wheel(pick(3) - 1);
        if (pick(5) == 0) user.Key(pick(2) ? RKey::Escape : RKey::Enter);
        user.Advance(pick(700));
        user.Settle();
    }
    isPlaying = false;
    sound.join();
}

}  // namespace
