// Tests of the targets of modulators and multiparameters.
#include <gtest/gtest.h>

#include "ModulatedPlugin.h"
#include "modulators/RRange.h"

namespace {

enum : int32_t { Wet, Delay, Feedback, Gain };

using Targets = std::vector<std::string>;

// Lists the targets. Disabled ones have "no" before their name.
Targets List(const RParameterToEditContainer& container) {
    Targets list;
    for (const RLFOParameter& target : container.GetTargets())
        list.push_back((target.isEnabled ? "" : "no ") + target.target.GetIdentifier().ConvertToUTF8());
    return list;
}

}  // namespace

TEST(RRange, ReachesAsFarAsItsModeSays) {
    using enum RRangeMode;
    const struct {
        RRange range;
        double lowest, highest;
    } cases[] = {
        {{UpAndDown, 0.1, 0, 1}, 0, 0.2},       {{UpAndDown, 0.5, 0, 0.4}, 0.3, 0.7},
        {{UpAndDown, 0, 0, 1}, 0, 0},           {{FullRange, 0.1, 0, 0.5}, 0, 0.5},
        {{FullRange, 0.5, 0, 0.5}, 0.25, 0.75}, {{FullRange, 0.9, 0, 1}, 0, 1},
        {{UpOnly, 0.1, 0, 0.5}, 0.1, 0.6},      {{UpOnly, 0.8, 0, 0.5}, 0.8, 1},
        {{DownOnly, 0.6, 0, 0.5}, 0.6, 0.1},    {{DownOnly, 0.2, 0, 0.5}, 0.2, 0},
        {{Interval, 0.7, 0.3, 1}, 0.7, 0.3},    {{static_cast<RRangeMode>(7), 0.4, 0, 1}, 0.4, 0.4},
    };
    for (const auto& [range, lowest, highest] : cases) {
        EXPECT_NEAR(range.Map(-1), lowest, 1e-15) << range.value;
        EXPECT_NEAR(range.Map(1), highest, 1e-15) << range.value;
    }
}

// An editor shows them while a host loads a song on another thread.
TEST(Targets, CanBeReadWhileOthersAreAdded) {
    ModulatedPlugin plugin;
    RMultiParameter& multi = plugin.modulation.multiParameters[0];
    multi.Append();
    const auto shown = multi.GetTargets();
    while (multi.Count() < multi.maximalCount)
        multi.Append();
    int32_t count = 0;
    for (const RLFOParameter& target : shown)
        EXPECT_EQ(&target, &multi[count++]);
    EXPECT_EQ(count, 2);
}

TEST(Targets, FollowTheirOwnShapesAndRanges) {
    ModulatedPlugin plugin;
    RMultiParameter& multi = plugin.modulation.multiParameters[0];
    plugin.modulation.Change([&] {
        for (const int32_t parameter : {Delay, Feedback, Gain}) {
            RLFOParameter& target = parameter == Delay ? multi[0] : multi.Append();
            target.target.Set(plugin, parameter);
            target.isEnabled = true;
            target.rangeMode = RRangeMode::Interval;
            target.value.value.Set(0.2);
            target.maxValue.value.Set(parameter == Delay ? 0.8 : 0.4);
        }
        multi[1].isInverted = true;
        multi[2].usesFirstRange = true;
        multi[2].isShaped = true;
        multi[2].shape.points[0].y = 1;
        multi[2].shapeComputer.BuildFromPoints(multi[2].shape);
    });
    plugin.Set("MultiParameter 1", 0.25);
    EXPECT_NEAR(plugin.GetParameter(Delay), 0.35, 1e-15);
    EXPECT_NEAR(plugin.GetParameter(Feedback), 0.35, 1e-15);
    EXPECT_NEAR(plugin.GetParameter(Gain), 0.8, 1e-15) << "its shape is always 1";
}

// Hosts and editors refer to the objects of the targets, so none of these is ever deleted or moved.
TEST(Targets, MoveUpWhenOneIsRemoved) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(Delay);
    plugin.Modulate(Feedback);
    plugin.Modulate(Gain);
    plugin.Set("LFO 1 - Parameter 2 Value", 0.9);
    const RLFOParameter* const first = &lfo[0];
    plugin.PlaySilence(9600);
    ASSERT_NE(plugin.GetCurrent(Delay), 0.25);
    plugin.modulation.Change([&] { lfo.Remove(0); });
    EXPECT_EQ(plugin.GetCurrent(Delay), 0.25) << "it is the user's again";
    EXPECT_EQ(List(lfo), (Targets{"Feedback", "Gain"}));
    EXPECT_EQ(&lfo[0], first);
    EXPECT_EQ(plugin.GetParameter(plugin.Find("LFO 1 - Value")), 0.9);

    plugin.modulation.Change([&] {
        lfo.Insert(1).target.Set(plugin, Wet);
        lfo.Remove(0);
        lfo.Remove(1);
        lfo.Remove(0);
    });
    EXPECT_EQ(List(lfo), (Targets{"no Wet"}));
    EXPECT_FALSE(lfo.HasTargets());
}

TEST(Targets, AreLearnedFromTheParametersThatTheUserMoves) {
    ModulatedPlugin plugin;
    RModulation& modulation = plugin.modulation;
    RLFO& lfo = modulation.modulators[2];
    const auto learn = [&](bool fromScratch, std::vector<std::pair<int32_t, double>> moves) {
        modulation.Change([&] { lfo.StartLearning(fromScratch); });
        for (const auto& [parameter, value] : moves) {
            plugin.SetParameter(parameter, value);
            modulation.LearnParameterChange(parameter, value);
        }
        modulation.Change([&] { lfo.StopLearning(); });
        return List(lfo);
    };
    EXPECT_EQ(learn(false, {}), (Targets{"no "}));
    EXPECT_EQ(learn(false, {{Delay, 0.3}, {Delay, 0.6}, {Delay, 0.4}, {Gain, 0.4}}), (Targets{"Delay"}))
        << "the gain was only touched";
    EXPECT_EQ(lfo[0].rangeMode, RRangeMode::Interval);
    EXPECT_EQ(lfo[0].value.value.Get(), 0.25) << "where the user has taken hold of it";
    EXPECT_EQ(lfo[0].maxValue.value.Get(), 0.6);
    plugin.modulation.Change([&] {
        lfo.Append().target.Set(plugin, Gain);
        lfo[1].usesFirstRange = true;
    });
    EXPECT_EQ(learn(false, {{Gain, 0.7}}), (Targets{"Delay", "Gain"}));
    EXPECT_FALSE(lfo[1].usesFirstRange) << "the range that he has shown counts";
    plugin.modulation.Change([&] { lfo.Remove(1); });

    lfo[0].isEnabled = false;
    EXPECT_EQ(learn(false, {{Feedback, 0}, {Feedback, 1}}), (Targets{"Feedback"}))
        << "a disabled one alone stands for none";
    EXPECT_EQ(learn(true, {{Wet, 0}, {Wet, 1}}), (Targets{"Wet"}));
    EXPECT_EQ(learn(true, {}), (Targets{"no Wet"}));
    modulation.LearnParameterChange(Gain, 0);
    modulation.LearnParameterChange(Gain, 1);
    EXPECT_EQ(List(lfo), (Targets{"no Wet"}));

    modulation.Change([&] {
        lfo.StartLearning(false);
        lfo.Reset();
    });
    modulation.LearnParameterChange(Gain, 0);
    modulation.LearnParameterChange(Gain, 1);
    modulation.Change([&] { lfo.StopLearning(); });
    EXPECT_EQ(List(lfo), (Targets{"no "})) << "a modulator that begins anew has stopped to learn";
}

TEST(Targets, AreNotLearnedFromTheKnobThatMovesThem) {
    ModulatedPlugin plugin;
    RMultiParameter& multi = plugin.modulation.multiParameters[1];
    plugin.modulation.Change([&] { multi.StartLearning(true); });
    for (const char* const knob : {"MultiParameter 2", "MultiParameter 3"}) {
        plugin.Set(knob, 0.9);
        plugin.modulation.LearnParameterChange(plugin.Find(knob), 0.9);
    }
    plugin.modulation.Change([&] { multi.StopLearning(); });
    EXPECT_EQ(List(multi), (Targets{"MultiParameter 3"}));

    // A modulator must not switch itself off.
    RLFO& lfo = plugin.modulation.modulators[1];
    plugin.modulation.Change([&] { lfo.StartLearning(true); });
    for (const char* const power : {"LFO 2 - Enabled", "LFO 3 - Enabled"}) {
        plugin.Set(power, 1);
        plugin.modulation.LearnParameterChange(plugin.Find(power), 1);
    }
    plugin.modulation.Change([&] { lfo.StopLearning(); });
    EXPECT_EQ(List(lfo), (Targets{"LFO 3 - Enabled"}));
}

// The range begins at the value that the user saw, whoever has set that before.
TEST(Targets, BeginTheirRangeAtTheValueThatTheUserSaw) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.modulation.modulators[0];
    RParameterNotifier& editor = plugin.GetParameterNotifier();
    const auto show = [&] {
        editor.Stop();
        editor.Start();
    };
    plugin.modulation.Change([&] { lfo.StartLearning(true); });
    plugin.SetParameter(Wet, 0.8);  // by the host
    show();
    plugin.SetParameter(Wet, 0.9);
    show();  // before the change of the user is learned
    plugin.modulation.LearnParameterChange(Wet, 0.9);
    plugin.modulation.Change([&] { lfo.StopLearning(); });
    EXPECT_EQ(List(lfo), (Targets{"Wet"})) << "one click is enough";
    EXPECT_EQ(lfo[0].value.value.Get(), 0.8);
    EXPECT_EQ(lfo[0].maxValue.value.Get(), 0.9);
}

// Values are read and shown like those of the target, even if the target leads back to the modulator.
TEST(Targets, ShowTheirUnits) {
    ModulatedPlugin plugin;
    plugin.Modulate(Delay);
    const int32_t value = plugin.Find("LFO 1 - Value");
    EXPECT_EQ(plugin.GetParameterValueName(value), "1000 ms");
    EXPECT_EQ(plugin.ParseParameterValueName(value, "500 ms"), 0.25);
    EXPECT_EQ(plugin.GetParameterValueName(plugin.Find("LFO 1 - Range")), "100.0%");
    plugin.modulation.Change([&] { plugin.modulation.modulators[0].SetTarget(0, value); });
    EXPECT_EQ(plugin.GetParameterValueName(value), "50.0%");
    EXPECT_EQ(plugin.ParseParameterValueName(value, "25%"), 0.25);
}

TEST(Targets, ThatThisVersionDoesNotKnowAreKept) {
    ModulatedPlugin plugin;
    RLFO& lfo = plugin.Modulate(Delay);
    plugin.Modulate(Gain);
    RXMLItem settings;
    lfo.Store(RStoreContext::Save(settings));
    settings.FindSubItem("Parameter")->SetAttribute("ParameterName", "Qqqqq");
    plugin.modulation.Change([&] { lfo.Store(RStoreContext::Load(settings)); });
    EXPECT_EQ(List(lfo), (Targets{"Qqqqq", "Gain"})) << "another version may know it";
}
