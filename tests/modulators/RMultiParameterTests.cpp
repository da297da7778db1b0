#include "modulators/RMultiParameter.h"

#include <gtest/gtest.h>

#include "ModulatedPlugin.h"

namespace {

constexpr int32_t target = ModulatedPlugin::Delay;

class RMultiParameterTests : public testing::Test {
protected:
    RMultiParameterTests() {
        plugin.step = 240;
        plugin.modulation.Change([&] { Aim(multi, target); });
    }
    void Aim(RMultiParameter& aimed, int32_t parameter) {
        aimed[0].target.Set(plugin, parameter);
        aimed[0].isEnabled = true;
        aimed[0].rangeMode = RRangeMode::Interval;
        aimed[0].value.value.Set(0);
        aimed[0].maxValue.value.Set(1);
    }

    ModulatedPlugin plugin;
    RMultiParameter& multi = plugin.modulation.multiParameters[0];
    const int32_t value = plugin.Find("MultiParameter 1");
};

constexpr double oneStep = 0.00501;  // the share of the range that a switch moves in 240 frames

}  // namespace

TEST_F(RMultiParameterTests, ASwitchMovesItsTargetsInItsTime) {
    multi.mode = RMultiParameterMode::Switch;
    multi.value.value.Set(0);
    plugin.PlaySilence(48000);
    plugin.SetParameter(value, 0.7);
    const auto up = plugin.Play(target, Sound(24000));
    for (size_t i = 0; i < up.size(); ++i)
        EXPECT_NEAR(up[i], 0.005 * static_cast<double>(i), 1e-12);
    multi.Toggle();  // half-way
    EXPECT_NEAR(plugin.PlayLast(target, Sound(12000)), 0.25, oneStep);
    multi.Toggle();
    EXPECT_EQ(plugin.PlayLast(target, Sound(48000)), 1);

    multi.switchTime.value.Set(0);
    multi.Toggle();
    EXPECT_EQ(plugin.PlayLast(target, Sound(480)), 0);
}

// After the switch was pressed, the user has moved the target. Loading the song must keep that value.
TEST_F(RMultiParameterTests, APressedSwitchInALoadedSongLeavesItsTargetsAlone) {
    multi.mode = RMultiParameterMode::Switch;
    multi.value.value.Set(1);
    plugin.PlaySilence(96000);
    RXMLItem settings;
    const auto store = [&](const RStoreContext& context) { multi.Store(context); };
    plugin.modulation.Save(settings, store);
    plugin.modulation.Load(settings, store);
    plugin.SetParameter(target, 0.3);
    for (const double moved : plugin.Play(target, Sound(4800)))
        EXPECT_EQ(moved, 0.3);
}

// A song may be saved while a switch is on its way, which takes up to a minute.
TEST_F(RMultiParameterTests, ASwitchThatIsLoadedOnItsWayArrives) {
    using enum RMultiParameterMode;
    const struct {
        RMultiParameterMode mode;
        double before, end;
    } cases[] = {{Switch, 0, 1}, {Switch, 1, 0}, {Trigger, 0, 0}};
    const auto store = [&](const RStoreContext& context) { multi.Store(context); };
    for (const auto& [mode, before, end] : cases) {
        SCOPED_TRACE(RGetEnumName(mode).ConvertToUTF8() + " to " + std::to_string(end));
        multi.mode = mode;
        multi.value.value.Set(before);
        plugin.PlaySilence(96000);
        multi.Toggle();
        plugin.PlaySilence(24000);
        const double halfWay = plugin.GetParameter(target);
        EXPECT_NEAR(halfWay, 0.5, oneStep);
        RXMLItem settings;
        plugin.modulation.Save(settings, store);
        plugin.PlaySilence(96000);

        plugin.modulation.Load(settings, store);
        plugin.SetParameter(target, halfWay);
        EXPECT_NEAR(plugin.PlayLast(target, Sound(12000)), std::lerp(0.5, end, 0.5), 2 * oneStep);
        EXPECT_EQ(plugin.PlayLast(target, Sound(24000)), end);
    }
}

TEST_F(RMultiParameterTests, AKnobThatWasLoadedBecomesASwitchAndMovesItsTargets) {
    multi.value.value.Set(0.5);
    RXMLItem settings;
    const auto store = [&](const RStoreContext& context) { multi.Store(context); };
    plugin.modulation.Save(settings, store);
    plugin.modulation.Load(settings, store);
    plugin.SetParameter(target, 0.3);
    multi.mode = RMultiParameterMode::Switch;
    EXPECT_EQ(plugin.Play(target, Sound(96000)).back(), 1);
}

TEST_F(RMultiParameterTests, ASwitchPressedByAModulatorMovesItsTargetsOnlyForTheMoment) {
    multi.switchTime.value.Set(0.1);
    multi.mode = RMultiParameterMode::Switch;
    multi.value.value.Set(0);
    RLFO& lfo = plugin.Modulate(value);
    lfo.readsAutomation = true;
    lfo[0].rangeMode = RRangeMode::FullRange;
    plugin.Set("LFO 1 - Automated value", 1);
    plugin.SetParameter(target, 0.3);
    plugin.PlaySilence(48000);
    EXPECT_EQ(plugin.GetCurrent(target), 1);
    EXPECT_EQ(plugin.GetParameter(target), 0.3);
    plugin.modulation.Change([&] { lfo.Disable(); });
    plugin.PlaySilence(48000);
    EXPECT_EQ(plugin.GetCurrent(target), 0.3);

    // If the user presses the switch meanwhile, that counts afterwards.
    for (const double pressed : {1.0, 0.0}) {
        plugin.Set("LFO 1 - Enabled", 1);
        plugin.PlaySilence(2400);
        plugin.SetParameter(value, pressed);
        plugin.PlaySilence(48000);
        plugin.modulation.Change([&] { lfo.Disable(); });
        plugin.PlaySilence(48000);
        EXPECT_EQ(plugin.GetCurrent(target), pressed);
    }
}

TEST_F(RMultiParameterTests, ATriggerMovesItsTargetsThereAndBack) {
    multi.mode = RMultiParameterMode::Trigger;
    multi.value.value.Set(0);
    plugin.SetParameter(value, 1);
    EXPECT_NEAR(plugin.PlayLast(target, Sound(24000)), 0.5, oneStep);
    EXPECT_EQ(plugin.GetParameter(value), 0) << "the button does not lock";
    EXPECT_NEAR(plugin.PlayLast(target, Sound(48000)), 0.5, oneStep);
    plugin.SetParameter(value, 1);  // again, on the way back
    EXPECT_NEAR(plugin.PlayLast(target, Sound(12000)), 0.75, oneStep);
    EXPECT_EQ(plugin.PlayLast(target, Sound(96000)), 0);

    // If a modulator holds the trigger at the top, the target stays there, and turns back once it is
    // released.
    for (int32_t block = 0; block < 200; ++block) {
        plugin.SetParameter(value, 1);
        plugin.PlaySilence(480);
    }
    EXPECT_EQ(plugin.GetParameter(target), 1);
    EXPECT_EQ(plugin.PlayLast(target, Sound(96000)), 0);
}

TEST_F(RMultiParameterTests, BanksAreInterpolated) {
    multi.mode = RMultiParameterMode::Banks;
    multi[0].banks = {0, 1, 0.2f, 0.5f};
    for (const auto& [position, expected] : {std::pair(0.0, 0.0), {1 / 6.0, 0.5}, {0.5, 0.6}, {1.0, 0.5}}) {
        plugin.SetParameter(value, position);
        EXPECT_NEAR(plugin.GetParameter(target), expected, 1e-7);
    }
    multi[0].isBankInterpolated = false;
    plugin.SetParameter(value, 0.5);
    EXPECT_NEAR(plugin.GetParameter(target), 0.2, 1e-7);
}

TEST_F(RMultiParameterTests, SavesBanksOfTheTargetsThatThisVersionKnows) {
    RXMLItem settings;
    RXMLItem& unknown = *settings.AppendSubItem("Parameter");
    unknown.SetAttribute("ParameterName", "Of a newer version");
    const std::array<float, 4> banks{1, 1, 1, 1};
    unknown.SetBinaryValue(banks.data(), sizeof banks, false);
    plugin.modulation.Load(settings, [&](const RStoreContext& context) { multi.Store(context); });
    plugin.modulation.Change([&] {
        multi.Append().target.Set(plugin, target);
        multi.SaveBank(0);
    });
    EXPECT_EQ(multi[0].banks[0], 1);
    EXPECT_EQ(multi[1].banks[0], 0.25f);
}

TEST_F(RMultiParameterTests, ReadsWhatItShows) {
    multi[0].maxValue.value.Set(0.5);
    multi[0].banks = {0, 0.5f, 0.25f, 0.75f};
    using enum RMultiParameterMode;
    using enum RMultiParameterValueMode;
    const struct {
        RMultiParameterMode mode;
        RMultiParameterValueMode valueMode;
        double value;
        const char* text;
    } cases[] = {
        {Normal, Percents, 0.25, "25.0%"},          {Banks, Percents, 1 / 3.0, "2.00"},
        {Normal, ByFirstParameter, 0.25, "250 ms"}, {Banks, ByFirstParameter, 1 / 6.0, "500 ms"},
        {Banks, ByFirstParameter, 1, "1500 ms"},
    };
    for (const auto& test : cases) {
        multi.mode = test.mode;
        multi.valueMode = test.valueMode;
        EXPECT_EQ(plugin.GetParameterValueNameFrom01(value, test.value), test.text);
        EXPECT_NEAR(plugin.ParseParameterValueName(value, RString::FromCText(test.text)), test.value, 1e-7)
            << test.text;
        multi.value.value.Set(0.6);
        EXPECT_EQ(plugin.ParseParameterValueName(value, "nonsense"), 0.6) << test.text;
    }
    // The first target never reaches this value.
    multi.mode = Normal;
    EXPECT_EQ(plugin.ParseParameterValueName(value, "1800 ms"), 0.6);
    // It shows 1000 ms at the end of its range, but gets no further than 999.6 ms.
    multi[0].maxValue.value.Set(0.4998);
    EXPECT_EQ(plugin.ParseParameterValueName(value, "1000 ms"), 1);
    // Without interpolation it only reaches the banks themselves.
    multi.mode = Banks;
    multi[0].isBankInterpolated = false;
    multi[0].banks[2] = 0.2502f;
    EXPECT_EQ(plugin.ParseParameterValueName(value, "500 ms"), 2 / 3.0);
}

// The first one moves the second, that one the third, and the third one the first.
TEST_F(RMultiParameterTests, MoveEachOtherInACircle) {
    auto& all = plugin.modulation.multiParameters;
    plugin.modulation.Change([&] {
        Aim(all[0], plugin.Find("MultiParameter 2"));
        Aim(all[1], plugin.Find("MultiParameter 3"));
        Aim(all[2], plugin.Find("MultiParameter 1"));
        RLFOParameter& last = all[2].Append();
        last = all[2][0];
        last.target.Set(plugin, target);
    });
    plugin.SetParameter(value, 0.3);
    EXPECT_NEAR(plugin.GetParameter(plugin.Find("MultiParameter 3")), 0.3, 1e-15);
    EXPECT_NEAR(plugin.GetParameter(target), 0.3, 1e-15);
    plugin.modulation.modulators[0].hasHighSpeed = true;
    plugin.Modulate(value);
    plugin.Set("LFO 1 - Frequency", 1);
    const double moved = plugin.PlayLast(target, Sound(4800));
    EXPECT_GT(std::abs(moved - 0.3), 0.01);
    EXPECT_EQ(moved, plugin.GetCurrent(value));
}

// The first modulator moves the target through the multiparameter, the second one directly. The edit comes
// within a step.
TEST_F(RMultiParameterTests, AnEditLeavesATargetToTheModulatorThatMovedItLast) {
    plugin.Modulate(value);
    plugin.Modulate(target, 1).readsAutomation = true;
    plugin.Set("LFO 2 - Automated value", 0.9);
    const double moved = plugin.PlayLast(target, Sound(100));
    ASSERT_NE(moved, plugin.GetCurrent(value));
    plugin.modulation.Change([&] { plugin.modulation.multiParameters[3].name = "Renamed"; });
    EXPECT_EQ(plugin.GetCurrent(target), moved);
}
