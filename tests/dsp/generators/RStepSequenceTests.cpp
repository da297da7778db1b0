#include "dsp/generators/RStepSequence.h"

#include <gtest/gtest.h>

#include <vector>

#include "dsp/generators/RSignalGeneratorShapes.h"

namespace {

std::vector<float> Render(const RStepSequence& steps, double depth) {
    std::vector<float> cycle(RSignalGeneratorShapes::cycleLength);
    steps.RenderSteps(cycle.data(), depth);
    return cycle;
}

}  // namespace

TEST(RStepSequence, DividesTheCycleAmongItsSteps) {
    RStepSequence steps;
    steps.count = 3;
    const std::vector<float> cycle = Render(steps, 0.5);
    const std::pair<int32_t, float> points[] = {{0, 0.5f},      {2'729, 0.5f}, {2'730, -0.5f},
                                                {5'460, -0.5f}, {5'461, 0.5f}, {8'191, 0.5f}};
    for (const auto& [point, value] : points)
        EXPECT_EQ(value, cycle[point]) << point;
}

TEST(RStepSequence, RaisesStepsFromTheirBase) {
    const struct {
        int8_t type;
        bool baseLowest;
        float first, middle, last;
    } cases[] = {
        {1, true, -1, -0.25f, 0.5f},
        {1, false, 0, 0.25f, 0.5f},
        {2, true, 0.5f, -0.25f, -1},
        {37, false, 0, 0.45f, 0},  // the last shape
    };
    for (const auto& expected : cases) {
        RStepSequence steps;
        steps.count = 1;
        steps.types[0] = expected.type;
        steps.baseLowest = expected.baseLowest;
        const std::vector<float> cycle = Render(steps, 0.5);
        EXPECT_NEAR(expected.first, cycle.front(), 1e-6);
        EXPECT_NEAR(expected.middle, cycle[4'096], 0.02);
        EXPECT_NEAR(expected.last, cycle.back(), 1e-6);
    }
}

TEST(RStepSequence, LoadsPresets) {
    RXMLItem preset;
    preset.SetAttribute("Count", "5");
    preset.SetAttribute("Item0", "0.25");
    preset.AppendSubItem("item3")->SetAttribute("value", "-7");  // an old form, with a value below the range
    preset.SetAttribute("Types1", "100");

    RStepSequence steps;
    steps.types = {9, 9, 9, 9, 9, 9};
    steps.StorePreset(RStoreContext::Load(preset), false);
    EXPECT_EQ(5, steps.count);
    EXPECT_EQ((decltype(steps.values){0.25f, 0, 0, -1}), steps.values);
    EXPECT_EQ(9, steps.types[1]);
    steps.StorePreset(RStoreContext::Load(preset), true);
    EXPECT_EQ((decltype(steps.types){0, 37, 0, 0, 0, 9}), steps.types);

    RXMLItem saved;
    steps.StorePreset(RStoreContext::Save(saved), true);
    RStepSequence copy;
    copy.StorePreset(RStoreContext::Load(saved), true);
    EXPECT_EQ(steps.values, copy.values);

    for (const auto& [count, expected] : {std::pair("33", 32), {"-2147483648", 2}, {"1", 2}}) {
        preset.SetAttribute("Count", RString::FromStaticText(count));
        steps.StorePreset(RStoreContext::Load(preset), true);
        EXPECT_EQ(expected, steps.count) << count;
    }
}
