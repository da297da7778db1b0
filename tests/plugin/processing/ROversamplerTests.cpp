#include "plugin/processing/ROversampler.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "plugin/StubPlugin.h"

namespace {

TEST(ROversampler, DelaysSoundByTheLatencyThatItReports) {
    const struct {
        double rate;
        int32_t factor;
        bool hasLinearPhase;
        int32_t latency;
    } cases[] = {{44100, 2, true, 768},
                 {48000, 8, true, 768},
                 {44100, 3, true, 512},
                 {44100, 4, false, 0},
                 {44100, 1, true, 0}};
    for (const auto& [rate, factor, hasLinearPhase, latency] : cases) {
        StubPlugin plugin;
        plugin.SetSampleRate(rate);
        plugin.SetProcessingChoices({.oversamplingFactor = factor, .hasLinearPhase = hasLinearPhase});
        EXPECT_EQ(plugin.GetHostLatency(), latency);

        const Sound sound = MakeSine(6000, 441);
        const Sound result = plugin.Play(sound, 333);
        EXPECT_EQ(plugin.blocks[0], 333 * factor);
        // The other filters also delay the sound, but by another time for each frequency.
        EXPECT_NEAR(*std::max_element(result.begin() + 4000, result.end()), 0.5, 1e-3);
        for (size_t i = 4000; hasLinearPhase && i < sound.size(); ++i)
            ASSERT_NEAR(result[i], sound[i - static_cast<size_t>(latency)], 1e-3) << factor << " " << i;
    }
}

TEST(ROversampler, ReportsTailsInFramesOfTheHost) {
    StubPlugin plugin;
    plugin.tail = 1000;
    EXPECT_EQ(plugin.GetHostTailSize(), 1000);
    plugin.SetProcessingChoices({.oversamplingFactor = 2});
    EXPECT_EQ(plugin.GetHostTailSize(), 500 + 16'384);
    plugin.tail = -1;
    EXPECT_EQ(plugin.GetHostTailSize(), -1) << "it is still unknown";
}

// Distortion makes overtones above half the host's sample rate. They must not come back as other tones.
TEST(ROversampler, OvertonesDoNotFoldBack) {
    const auto measureFolded = [](int32_t factor) {
        StubPlugin plugin;
        plugin.effect = [](const float* const* inputs, float* const* outputs, int32_t frames) {
            for (int32_t i = 0; i < frames; ++i)
                outputs[0][i] = inputs[0][i] * inputs[0][i] * inputs[0][i];
        };
        plugin.SetProcessingChoices({.oversamplingFactor = factor});
        // The third harmonic of 14,700 Hz is 44,100 Hz, which folds to a constant.
        const Sound result = plugin.Play(MakeSine(10'000, 14'700, 1));
        double sum = 0;
        for (size_t i = 4000; i < 4000 + 3 * 1000; ++i)
            sum += result[i];
        return std::abs(sum) / 3000;
    };
    EXPECT_GT(measureFolded(1), 1e-3);
    EXPECT_LT(measureFolded(4), 1e-6);
}

}  // namespace
