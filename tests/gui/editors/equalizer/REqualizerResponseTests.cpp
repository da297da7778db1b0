#include "gui/editors/equalizer/REqualizerResponse.h"

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>

// Compares with the filtered sound of a click, which has all frequencies at the same level.
TEST(REqualizerResponse, MatchesTheFilteredSound) {
    constexpr double sampleRate = 48000;
    REqualizerProcessor equalizer;
    double highPass = std::log10(40), lowPass = std::log10(15000);
    equalizer.highPassLogFrequency = &highPass;
    equalizer.lowPassLogFrequency = &lowPass;
    equalizer.sampleRate = sampleRate;
    const std::pair<size_t, double> gains[] = {{0, -12}, {2, 9}, {5, 6}};
    for (const auto& [band, gain] : gains) {
        equalizer.bands[band].enabled = true;
        equalizer.bands[band].y = gain;
    }
    equalizer.bands[2].harmonicsDepth = 0.5;
    equalizer.UpdateFilters();

    std::vector<float> click(1 << 16);
    click[0] = 1;
    REqualizerProcessor::Channel channel;
    equalizer.Process(channel, click.data(), click.data(), static_cast<int32_t>(click.size()));

    const REqualizerResponse response(equalizer);
    for (const double frequency : {20.0, 60.0, 330.0, 1000.0, 7000.0, 19000.0}) {
        std::complex<double> sum;
        for (size_t frame = 0; frame < click.size(); ++frame)
            sum += std::polar<double>(click[frame],
                                      -2 * std::numbers::pi * frequency / sampleRate * double(frame));
        EXPECT_NEAR(response.GetDecibels(frequency), 20 * std::log10(std::abs(sum)), 0.01) << frequency;
    }
    EXPECT_EQ(REqualizerResponse().GetDecibels(1000), 0);
}
