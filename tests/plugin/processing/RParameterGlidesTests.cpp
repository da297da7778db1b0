#include "plugin/processing/RParameterGlides.h"

#include <gtest/gtest.h>

#include "plugin/StubPlugin.h"
#include "plugin/parameters/RModulationParameters.h"

namespace {

class RParameterGlidesTests : public testing::Test {
protected:
    RParameterGlidesTests() {
        plugin.effect = [this](auto, auto, int32_t) {
            heard.push_back(plugin.values->GetAudible(0));
            if (duringBlock) duringBlock();
        };
        Play(1024);
    }

    std::vector<double> Play(int32_t frames) {
        heard.clear();
        plugin.Play(Sound(static_cast<size_t>(frames)), frames);
        return heard;
    }

    StubPlugin plugin;
    std::function<void()> duringBlock;
    std::vector<double> heard;
};

using Values = std::vector<double>;

TEST_F(RParameterGlidesTests, ParametersMoveWithinALongBlock) {
    plugin.SetParameter(0, 1);
    EXPECT_EQ(Play(1024), (Values{0, 0.25, 0.5, 0.75}));
    EXPECT_EQ(Play(1024), Values{1});
    EXPECT_EQ(plugin.blocks.back(), 1024) << "which is cut only while something moves";

    plugin.SetParameter(0, 0);
    EXPECT_EQ(Play(256), Values{0});
    EXPECT_EQ(Play(1024), Values{0}) << "it is there already";
}

TEST_F(RParameterGlidesTests, WhatTheUserSetsMeanwhileStays) {
    plugin.SetParameter(0, 1);
    duringBlock = [&] { plugin.SetParameter(0, 0.5); };
    EXPECT_EQ(Play(1024), (Values{0, 0.25, 0.5, 0.75}));
    EXPECT_EQ(plugin.GetParameter(0), 0.5);
    EXPECT_EQ(Play(512), (Values{1, 0.75}));
}

// Rounding must not set values beyond the last step: the generator would go back to its first shape, as if a
// user had chosen it.
TEST_F(RParameterGlidesTests, AWaveformGlidesAwayFromItsFirstShape) {
    RSignalGenerator generator;
    const int32_t shape = plugin.GetParameterCount();
    plugin.GetParameters().Add(RMakeShapeParameters(generator, plugin.dataLock, "LFO 1 - Shape"));
    plugin.InitProcessing();
    duringBlock = [&] { generator.UpdateIfPending(); };
    for (int32_t percent = 1; percent < 50; ++percent)
        for (const double value : {percent / 100.0, 0.0, 1.0}) {
            plugin.SetParameter(shape, value);
            Play(700);
            ASSERT_NEAR(plugin.GetParameter(shape), value, 1e-9) << "after " << percent << " %";
        }
}

TEST_F(RParameterGlidesTests, ModulatedValuesApplyAtOnce) {
    plugin.SetParameter(0, 1);
    double modulated = 0.1;
    duringBlock = [&] { plugin.ModulateParameter(0, modulated += 0.1); };
    EXPECT_EQ(Play(768), (Values{0, 0.2, 0.1 + 0.1 + 0.1}));
    duringBlock = nullptr;
    EXPECT_EQ(Play(1024).size(), 1u) << "nothing glides back";
}

TEST_F(RParameterGlidesTests, PresetsJumpAndSmallStepsAddUp) {
    plugin.ChangeSettings([&] { plugin.SetParameter(0, 0.5); });
    EXPECT_EQ(Play(1024), Values{0.5});
    plugin.ChangeParameters([&] { plugin.SetParameter(0, 0.7); });
    EXPECT_EQ(Play(1024), Values{0.7});
    plugin.SetParameter(0, 0.5);
    Play(1024);

    for (int32_t step = 1; step <= 9; ++step) {
        plugin.SetParameter(0, 0.5 + step * 1e-6);
        EXPECT_EQ(Play(1024).size(), 1u);
    }
    plugin.SetParameter(0, 0.5 + 11e-6);
    EXPECT_EQ(Play(1024).size(), 4u);
}

}  // namespace
