#include "gui/forms/REditedParameter.h"

#include <gtest/gtest.h>

#include "values/RUnitValues.h"

namespace {

using Value = RParameterValue;

constexpr const char* notes[] = {"1", "2", "4", "8"};

}  // namespace

// The position of a control must be the same as that of the host's automation.
TEST(REditedParameter, HasTheScaleOfItsParameter) {
    Value parameters[] = {Value::MakeFloat(-1, 1, 0, &RUnit::Pan),
                          Value::MakeFloat(0, 16, 1, nullptr, Value::FourthPower),
                          Value::MakeInteger(0, 10, 5), Value::MakeEnum(notes, 0)};
    for (Value& parameter : parameters) {
        REditedParameter value(parameter);
        for (const double position : {0.0, 0.3, 0.5, 1.0}) {
            parameter.SetNormalized(position);
            const double plain = parameter.Get();
            const RString text = value.GetText();
            EXPECT_EQ(value.GetRelative(), parameter.GetNormalized());
            EXPECT_EQ(value.GetTextAt(position), text);
            parameter.SetNormalized(position < 0.5);
            EXPECT_TRUE(value.SetRelative(position));
            EXPECT_EQ(parameter.Get(), plain);
            EXPECT_FALSE(value.SetRelative(position)) << "no change";
            EXPECT_FALSE(value.SetRelative(std::nan("")));
        }
        EXPECT_TRUE(value.SetDefault());
        EXPECT_EQ(parameter.Get(), parameter.defaultValue);
    }
}

// Controls show values as distances from this position.
TEST(REditedParameter, FindsThePositionOfZero) {
    const std::pair<Value, double> cases[] = {{Value::MakeFloat(-1, 1, 0, &RUnit::Pan), 0.5},
                                              {Value::MakeFloat(0, 16, 1), 0},
                                              {Value::MakeDecibels(-24, 8, 0), 0.75},
                                              {Value::MakeDecibels(-80, 0, 0), 0},
                                              {Value::MakeLogFrequency(1000), 0}};
    for (auto [parameter, zero] : cases)
        EXPECT_EQ(REditedParameter(parameter).GetZero(), zero);
    EXPECT_EQ(RValuePan().GetZero(), 0.5);
}

TEST(REditedParameter, StepsThroughNumbersAndChoices) {
    Value level = Value::MakeFloat(0, 100, 50);
    REditedParameter(level).StepFine(20);
    EXPECT_NEAR(level.Get(), 51, 1e-9);

    for (Value parameter : {Value::MakeFloat(-1, 1, 0, &RUnit::Pan), Value::MakeLogFrequency(100)}) {
        const RString text = parameter.GetText();
        for (const int32_t steps : {9, -4, -4, -1})
            REditedParameter(parameter).StepFine(steps);
        EXPECT_EQ(parameter.GetText(), text);
    }

    Value order = Value::MakeInteger(0, 10, 5);
    REditedParameter whole(order);
    for (const auto& [steps, reached] : {std::pair(1, 6), {-1, 5}, {8, 7}, {-100, 0}}) {
        EXPECT_TRUE(whole.StepFine(steps));
        EXPECT_EQ(order.GetIndex(), reached);
    }
    EXPECT_FALSE(whole.Step(-1, 0));

    Value note = Value::MakeEnum(notes, 2);
    REditedParameter choice(note);
    EXPECT_EQ(choice.GetCount(), 4);
    EXPECT_EQ(choice.GetTextAtIndex(3), "8");
    EXPECT_TRUE(choice.SetIndex(1));
    EXPECT_TRUE(choice.Step(1, 0));
    EXPECT_EQ(note.GetIndex(), 2);
}

TEST(REditedParameter, ShowsTheModulatedValueButChangesTheSetOne) {
    Value level = Value::MakePercents(0.5);
    REditedParameter value(level);
    level.SetCurrent(0.8);
    EXPECT_EQ(value.GetShownText(), "80.0%");
    EXPECT_EQ(value.GetShownRelative(), 0.8);
    EXPECT_EQ(value.GetText(), "50.0%");
    EXPECT_TRUE(value.StepFine(20));
    EXPECT_NEAR(level.Get(), 0.51, 1e-9);
    EXPECT_EQ(value.GetShownRelative(), 0.8);
}

TEST(REditedParameter, KeepsOldValuesBeyondTheLimitsUntilTheyAreChanged) {
    Value delay = Value::MakeFloat(0, 0.5, 0.1, &RUnit::Milliseconds);
    delay.SetBeyondLimits(2);
    REditedParameter value(delay);
    for (const RString& text : {value.GetText(), RString("soon")}) {
        EXPECT_EQ(value.SetText(text), text != "soon");
        EXPECT_EQ(delay.Get(), 2);
    }
    value.Load(RXMLItem());
    EXPECT_EQ(delay.Get(), 2);
    EXPECT_TRUE(value.SetText("250 ms"));
    EXPECT_EQ(delay.Get(), 0.25);
}
