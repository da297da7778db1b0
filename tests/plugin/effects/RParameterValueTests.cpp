#include "plugin/effects/RParameterValue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <utility>

#include "foundation/RRandom.h"

namespace {

using Value = RParameterValue;

constexpr const char* modes[] = {"Parallel", "Serial"};
constexpr const char* notes[] = {"1", "2", "4", "8"};

}  // namespace

TEST(RParameterValue, StaysWithinItsLimits) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    Value feedback = Value::MakeFloat(0, 1, 0.4);
    for (const auto& [number, kept] :
         {std::pair(0.5, 0.5), {std::nan(""), 0.5}, {infinity, 1.0}, {-3.0, 0.0}}) {
        feedback.Set(number);
        EXPECT_EQ(feedback.Get(), kept);
    }
    Value mode = Value::MakeEnum(modes, 0);
    mode.Set(1e300);
    EXPECT_EQ(mode.GetIndex(), 1);
    Value semitones = Value::MakeInteger(-24, 24, 0);
    semitones.Set(-7.9);
    EXPECT_EQ(semitones.Get(), -7) << "whole, as files hold it";
}

// Hosts have automated these positions, so the sound of old projects depends on them.
TEST(RParameterValue, MapsItsRangeToHostValuesFrom0To1) {
    const struct {
        Value value;
        double position;
        double plain;
        double back;
    } cases[] = {
        {Value::MakeFloat(-1, 1, 0), 0.75, 0.5, 0.75},
        {Value::MakeFloat(0, 100, 25, nullptr, Value::Squared), 0.5, 25, 0.5},
        {Value::MakeFloat(0, 16, 1, nullptr, Value::FourthPower), 0.5, 1, 0.5},
        {Value::MakeInteger(0, 10, 0), 0.55, 6, 0.6},
        {Value::MakeInteger(0, 10, 0), 0.54, 5, 0.5},
        {Value::MakeEnum(notes, 0), 0, 0, 0},
        {Value::MakeEnum(notes, 0), 0.5, 2, 2.0 / 3},
        {Value::MakeEnum(notes, 0), 1, 3, 1},
        {Value::MakeSwitch(true), 0.49, 0, 0},
        {Value::MakeSwitch(false), 0.5, 1, 1},
        {Value::MakeFloat(3, 3, 3), 0.5, 3, 0},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.plain);
        Value value = test.value;
        value.SetNormalized(test.position);
        EXPECT_EQ(value.Get(), test.plain);
        EXPECT_NEAR(value.GetNormalized(), test.back, 1e-15);
        value.SetNormalized(value.GetNormalized());
        EXPECT_EQ(value.Get(), test.plain);
    }
}

TEST(RParameterValue, ReadsTheTextsThatItShows) {
    Value frequency = Value::MakeFloat(1.30103, 4.30103, 2, &RUnit::LogFrequency);
    EXPECT_TRUE(frequency.SetText("1.5 kHz"));
    EXPECT_NEAR(frequency.Get(), 3.176, 0.001);
    const double exact = frequency.Get();
    EXPECT_TRUE(frequency.SetText(frequency.GetText()));
    EXPECT_EQ(frequency.Get(), exact);

    Value mode = Value::MakeEnum(modes, 0);
    EXPECT_TRUE(mode.SetText("serial"));
    EXPECT_EQ(mode.GetIndex(), 1);
    EXPECT_FALSE(mode.SetText("sideways"));
    EXPECT_EQ(mode.GetText(), "Serial");

    Value freeze = Value::MakeSwitch(false);
    EXPECT_TRUE(freeze.SetText("On"));
    EXPECT_FALSE(freeze.SetText("maybe"));
    EXPECT_TRUE(freeze.IsOn());

    Value panorama = Value::MakeFloat(-1, 1, 0.5, &RUnit::Pan);
    for (const RString& text : {RString(), RString("loud"), RString("off")})
        EXPECT_FALSE(panorama.SetText(text));
    EXPECT_EQ(panorama.Get(), 0.5);
    EXPECT_TRUE(panorama.SetText("center"));
    EXPECT_EQ(panorama.Get(), 0);

    Value feedback = Value::MakeFloat(0, 1, 0.5, &RUnit::SqrtVolume);
    for (const RString& text : {RString(), RString("abc"), RString("off")})
        EXPECT_FALSE(feedback.SetText(text));
    EXPECT_EQ(feedback.Get(), 0.5);
    EXPECT_TRUE(feedback.SetText("-inf dB"));
    EXPECT_EQ(feedback.Get(), 0);

    constexpr const char* lengths[] = {"1 / 2", "1 / 4"};
    Value length = Value::MakeEnum(lengths, 0);
    EXPECT_TRUE(length.SetText("1/4"));
    EXPECT_EQ(length.GetIndex(), 1);
}

TEST(RParameterValue, MovesAtRandomWithinItsLimits) {
    RRandom::SetState(1);
    Value level = Value::MakeFloat(-2, 6, 0, nullptr, Value::Squared);
    Value mode = Value::MakeEnum(modes, 0);
    double lowest = 6;
    double highest = -2;
    int32_t serial = 0;
    for (int32_t i = 0; i < 1000; ++i) {
        level.Randomize(1);
        lowest = std::min(lowest, level.Get());
        highest = std::max(highest, level.Get());
        EXPECT_EQ(level.NextRamp().from, level.Get());
        mode.Randomize(1);
        serial += mode.GetIndex();
    }
    EXPECT_GE(lowest, -2);
    EXPECT_LT(lowest, -1.9);
    EXPECT_LE(highest, 6);
    EXPECT_GT(highest, 5.9);
    EXPECT_NEAR(serial, 500, 100);

    // A small amount keeps the value near the old one. Because of the scale, the middle is at a quarter of
    // the range.
    for (int32_t i = 0; i < 1000; ++i) {
        level.Set(0);
        level.Randomize(0.1);
        EXPECT_GE(level.Get(), -2 + 8 * 0.4 * 0.4 - 1e-9);
        EXPECT_LE(level.Get(), -2 + 8 * 0.6 * 0.6 + 1e-9);
    }

    Value freeze = Value::MakeSwitch(false);
    for (int32_t i = 0; i < 100; ++i)
        freeze.Randomize(0.49);
    EXPECT_FALSE(freeze.IsOn());
}

// Steps that the plug-in makes within a long block are for the sound alone.
TEST(RParameterValue, KeepsWhatWasSetWhileItMoves) {
    Value gain = Value::MakeFloat(0, 1, 0);
    gain.Set(1);
    gain.SetCurrent(0.25);
    EXPECT_EQ(gain.GetCurrent(), 0.25);
    EXPECT_EQ(gain.Get(), 1);
    const auto [from, to] = gain.NextRamp();
    EXPECT_EQ(from, 0);
    EXPECT_EQ(to, 0.25);
    gain.Set(0.5);
    gain.ResetCurrent();
    EXPECT_EQ(gain.GetCurrent(), 0.5);
    EXPECT_EQ(gain.NextRamp().from, 0.25);
}
