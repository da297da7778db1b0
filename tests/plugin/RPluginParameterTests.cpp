#include "plugin/RPluginParameter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <utility>

#include "foundation/RRandom.h"

namespace {

constexpr const char* entries[] = {"Parallel", "Serial"};

RPluginParameter MakeFloat(double lowest, double highest, double standard) {
    RPluginParameter parameter;
    parameter.InitFloat("Delay", "delay1", {}, lowest, highest, standard);
    return parameter;
}

RPluginParameter MakeEnum() {
    RPluginParameter parameter;
    parameter.InitEnum("Delay mode", "DelayMode", {}, entries, 0);
    return parameter;
}

RPluginParameter MakeSwitch() {
    RPluginParameter parameter;
    parameter.InitSwitch("Freeze", "Freeze", {}, false);
    return parameter;
}

RPluginParameter MakeInteger() {
    RPluginParameter parameter;
    parameter.type = RPluginParameter::Integer;
    parameter.id = "Order";
    parameter.minimum = 1;
    parameter.maximum = 10;
    parameter.defaultValue = 4;
    return parameter;
}

}  // namespace

TEST(RPluginParameter, LoadsWhatSettingsMayHold) {
    const struct {
        RPluginParameter parameter;
        const char* attribute;  // null: there is none
        const char* stored;
        const char* saved;
    } cases[] = {
        {MakeFloat(0, 1, 0.123456789), nullptr, "", "0.123457"},
        {MakeFloat(0, 1, 0.5), "parameterdelay1", "0.1234567890123456", "0.123456789012"},
        {MakeFloat(0, 1, 0.5), "parameterdelay1", "7", "1"},
        {MakeFloat(0.2, 1, 0.5), "parameterdelay1", "loud", "0.2"},
        {MakeFloat(0, 1, 0.5), "parameterdelay1", "0,25", "0.5"},
        {MakeFloat(0, 1, 0.5), "parameterdelay1", "nan", "0"},
        {MakeInteger(), nullptr, "", "4"},
        {MakeInteger(), "parameterOrder", "-3", "1"},
        {MakeInteger(), "parameterOrder", "99999999999", "10"},
        {MakeEnum(), "parameterDelayModeEnum", "SERIAL", "Serial"},
        {MakeEnum(), "parameterDelayModeEnum", "Sideways", "Parallel"},
        {MakeEnum(), "parameterDelayMode", "7", "Serial"},
        {MakeEnum(), "parameterDelayMode", "-3", "Parallel"},
        {MakeSwitch(), "parameterFreeze", "2", "2"},
        {MakeSwitch(), "parameterFreeze", "-1", "255"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.stored);
        RPluginParameter parameter = test.parameter;
        RXMLItem item;
        if (test.attribute) item.SetAttribute(test.attribute, test.stored);
        parameter.Load(item);
        RXMLItem saved;
        parameter.Save(saved);
        ASSERT_EQ(saved.GetAttributes().size(), 1u);
        EXPECT_EQ(saved.GetAttributes().front().value, test.saved);
    }
}

TEST(RPluginParameter, StaysWithinItsLimits) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    RPluginParameter feedback = MakeFloat(0, 1, 0.4);
    for (const auto& [number, kept] :
         {std::pair(0.5, 0.5), {std::nan(""), 0.5}, {infinity, 1.0}, {-3.0, 0.0}}) {
        feedback.SetValue(number);
        EXPECT_EQ(feedback.GetValue(), kept);
    }
}

TEST(RPluginParameter, ReadsTheTextsThatItShows) {
    RPluginParameter frequency;
    frequency.InitFloat("Min frequency", "MinFrequency", {}, 1.30103, 4.30103, 2, &RUnit::LogFrequency);
    EXPECT_TRUE(frequency.SetValueText("1.5 kHz"));
    EXPECT_NEAR(frequency.value, 3.176, 0.001);
    const RString shown = frequency.GetValueText();
    const double exact = frequency.value;
    EXPECT_TRUE(frequency.SetValueText(shown));
    EXPECT_EQ(frequency.value, exact);

    RPluginParameter mode = MakeEnum();
    EXPECT_TRUE(mode.SetValueText("serial"));
    EXPECT_EQ(mode.GetIndex(), 1);
    EXPECT_FALSE(mode.SetValueText("sideways"));
    EXPECT_EQ(mode.GetValueText(), "Serial");

    RPluginParameter freeze = MakeSwitch();
    EXPECT_TRUE(freeze.SetValueText("On"));
    EXPECT_TRUE(freeze.IsOn());
}

TEST(RPluginParameter, MovesAtRandomWithinItsLimits) {
    RRandom::SetState(1);
    RPluginParameter level = MakeFloat(-2, 6, 0);
    level.scale = RPluginParameter::Squared;
    RPluginParameter mode = MakeEnum();
    double lowest = 6;
    double highest = -2;
    int32_t serial = 0;
    for (int32_t i = 0; i < 1000; ++i) {
        level.Randomize(1);
        lowest = std::min(lowest, level.value);
        highest = std::max(highest, level.value);
        EXPECT_EQ(level.appliedValue, level.value);
        mode.Randomize(1);
        serial += mode.GetIndex();
    }
    EXPECT_GE(lowest, -2);
    EXPECT_LT(lowest, -1.9);
    EXPECT_LE(highest, 6);
    EXPECT_GT(highest, 5.9);
    EXPECT_NEAR(serial, 500, 100);

    // A small amount keeps it near. The scale makes a quarter of the range the middle.
    for (int32_t i = 0; i < 1000; ++i) {
        level.SetValue(0);
        level.Randomize(0.1);
        EXPECT_GE(level.value, -2 + 8 * 0.4 * 0.4 - 1e-9);
        EXPECT_LE(level.value, -2 + 8 * 0.6 * 0.6 + 1e-9);
    }

    RPluginParameter freeze = MakeSwitch();
    for (int32_t i = 0; i < 100; ++i)
        freeze.Randomize(0.49);
    EXPECT_FALSE(freeze.IsOn());

    level.isRandomizable = false;
    level.SetValue(3);
    level.Randomize(1);
    EXPECT_EQ(level.value, 3);
}
