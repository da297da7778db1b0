#include "dsp/filters/RDetectorEqualizer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <vector>

namespace {

constexpr double sampleRate = 48000;

// The second half of what the detector hears of a sine, so that its beginning has faded.
std::vector<float> Hear(const RDetectorEqualizer& detector, double frequency) {
    std::vector<float> sine(48000);
    for (size_t i = 0; i < sine.size(); ++i)
        sine[i] = static_cast<float>(
            std::sin(2 * std::numbers::pi * frequency * static_cast<double>(i) / sampleRate));
    const auto channel = std::make_unique<RDetectorEqualizer::Channel>();
    std::vector<float> heard(sine.size());
    detector.Process(*channel, sine.data(), heard.data(), 48000);
    return {heard.begin() + 24000, heard.end()};
}

double GetPeak(const RDetectorEqualizer& detector, double frequency) {
    return std::ranges::max(Hear(detector, frequency));
}

TEST(RDetectorEqualizer, HearsWhatItIsSetTo) {
    RDetectorEqualizer detector;
    detector.Prepare(sampleRate);
    EXPECT_FALSE(detector.IsFilteringActive());
    EXPECT_NEAR(GetPeak(detector, 50), 1, 1e-3);

    detector.settings.enabled = true;
    detector.settings.minFrequency = 20.5;
    detector.settings.maxFrequency = 19999.5;
    detector.Prepare(sampleRate);
    EXPECT_FALSE(detector.IsFilteringActive());

    detector.settings.minFrequency = 500;
    detector.settings.maxFrequency = 2000;
    detector.Prepare(sampleRate);
    EXPECT_TRUE(detector.IsFilteringActive());
    EXPECT_NEAR(GetPeak(detector, 500), 0.707, 0.05);  // each cut leaves its Q at its frequency
    EXPECT_NEAR(GetPeak(detector, 2000), 0.5, 0.05);

    detector.settings = {.equalizerEnabled = true};
    detector.equalizer.bands[3].x = 3;
    detector.equalizer.bands[3].y = -12;
    detector.Prepare(sampleRate);
    EXPECT_NEAR(GetPeak(detector, 1000), 0.251, 0.001);

    detector.settings = {.psychoAcousticPrefiltering = true};
    EXPECT_LT(GetPeak(detector, 50), 0.1 * GetPeak(detector, 4000));
}

TEST(RDetectorEqualizer, GivesTheMagnitudeOfAWave) {
    RDetectorEqualizer detector;
    detector.settings.threePhaseFiltering = true;
    detector.Prepare(sampleRate);
    for (const double frequency : {100.0, 1000.0, 10000.0}) {
        const auto [lowest, highest] = std::ranges::minmax(Hear(detector, frequency));
        EXPECT_NEAR(highest, 0.5, 0.01);
        EXPECT_GT(lowest, 0.3);  // a quarter turn apart they are never both below 0.707
    }
}

}  // namespace
