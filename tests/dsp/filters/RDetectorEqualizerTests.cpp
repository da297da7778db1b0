#include "dsp/filters/RDetectorEqualizer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>
#include <vector>

#include "dsp/Spectrum.h"

namespace {

constexpr double sampleRate = 48000;

// Returns the second half of the filtered sine, because its beginning still settles.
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

TEST(RDetectorEqualizer, AppliesTheFiltersThatAreEnabled) {
    RDetectorEqualizer detector;
    detector.Prepare(sampleRate);
    EXPECT_FALSE(detector.IsFilteringActive());
    EXPECT_NEAR(GetPeak(detector, 50), 1, 1e-3);

    detector.settings.cutsEnabled = true;
    detector.settings.minFrequency = 20.5;
    detector.settings.maxFrequency = 19999.5;
    detector.Prepare(sampleRate);
    EXPECT_FALSE(detector.IsFilteringActive());

    detector.settings.minFrequency = 500;
    detector.settings.maxFrequency = 2000;
    detector.Prepare(sampleRate);
    EXPECT_TRUE(detector.IsFilteringActive());
    EXPECT_NEAR(GetPeak(detector, 500), 0.707, 0.05);  // the gain at each cutoff is the Q of its filter
    EXPECT_NEAR(GetPeak(detector, 2000), 0.5, 0.05);

    detector.settings = {.equalizerEnabled = true};
    detector.equalizer.bands[3].x = 3;
    detector.equalizer.bands[3].y = -12;
    detector.Prepare(sampleRate);
    EXPECT_NEAR(GetPeak(detector, 1000), 0.251, 0.001);

    detector.settings = {.weightingEnabled = true};
    EXPECT_LT(GetPeak(detector, 50), 0.1 * GetPeak(detector, 4000));
}

TEST(RDetectorEqualizer, GivesTheMagnitudeOfAWave) {
    RDetectorEqualizer detector;
    detector.settings.magnitudeEnabled = true;
    detector.Prepare(sampleRate);
    for (const double frequency : {100.0, 1000.0, 10000.0}) {
        const auto [lowest, highest] = std::ranges::minmax(Hear(detector, frequency));
        EXPECT_NEAR(highest, 0.5, 0.01);
        EXPECT_GT(lowest, 0.3);  // two signals 90 degrees apart are never both below 0.707
    }
}

TEST(RDesignWeighting, RoughlyFollowsTheSensitivityOfTheEar) {
    const auto weighting = RDesignWeighting(sampleRate);
    RBiquadCascade<4>::Filters filters;
    const auto response = GetImpulseResponse<float>(
        [&](float* sound, int32_t count) { weighting.Process(filters, sound, sound, count); });
    EXPECT_LT(ToDecibels(GetResponse(response, 30, sampleRate)), -20);
    EXPECT_NEAR(ToDecibels(GetResponse(response, 1'371, sampleRate)), -2, 1);
    EXPECT_NEAR(ToDecibels(GetResponse(response, 20'000, sampleRate)), 13, 0.5);

    // The fourth stage filters frequencies that this sample rate lacks, so it passes the sound unchanged.
    const auto slow = RDesignWeighting(12'000);
    EXPECT_EQ(slow.stages[3], RAudioFilters::Filter());
    EXPECT_NE(slow.stages[2], RAudioFilters::Filter());
}

TEST(RDesignAllpassBank, KeepsItsTwoChains90DegreesApart) {
    for (const double rate : {8'000, 44'100, 96'000, 384'000}) {
        const auto bank = RDesignAllpassBank(rate);
        std::vector<float> responses[2];
        for (size_t chain = 0; chain < 2; ++chain) {
            RBiquadCascade<4>::Filters filters;
            responses[chain] = GetImpulseResponse<float>(
                [&](float* sound, int32_t count) { bank[chain].Process(filters, sound, sound, count); });
        }
        for (double frequency = 100; frequency < std::min(18'000.0, 0.45 * rate); frequency *= 1.3) {
            const auto first = GetResponse(responses[0], frequency, rate);
            const auto second = GetResponse(responses[1], frequency, rate);
            EXPECT_NEAR(std::abs(first), 1, 1e-3);
            EXPECT_NEAR(std::abs(second), 1, 1e-3);
            EXPECT_NEAR(std::arg(second / first), std::numbers::pi / 2, 0.04) << frequency << " at " << rate;
        }
    }
}

}  // namespace
