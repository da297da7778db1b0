#include "dsp/spectrum/RHalfBandDecimator.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

namespace {

// Returns a sine after decimation to half the sample rate. `frequency` is in cycles per sample before that.
// The sine comes in blocks of many lengths.
std::vector<float> Halve(double frequency) {
    RHalfBandDecimator decimator;
    std::vector<float> halved;
    int32_t position = 0;
    for (int32_t length = 0; length < 200; ++length) {
        std::vector<float> block(static_cast<size_t>(length));
        for (float& sample : block)
            sample = static_cast<float>(std::sin(2 * std::numbers::pi * frequency * position++));
        const int32_t left = decimator.Process(block.data(), length);
        halved.insert(halved.end(), block.begin(), block.begin() + left);
    }
    EXPECT_EQ(halved.size(), static_cast<size_t>(position) / 2);
    halved.erase(halved.begin(), halved.begin() + 20);
    return halved;
}

}  // namespace

TEST(RHalfBandDecimator, KeepsLowFrequencies) {
    const double frequency = 0.123;
    const std::vector<float> sine = Halve(frequency);
    // Each sample of a sine follows from the two before it and its frequency.
    const double turn = 2 * std::cos(4 * std::numbers::pi * frequency);
    for (size_t i = 2; i < sine.size(); ++i)
        ASSERT_NEAR(sine[i], turn * sine[i - 1] - sine[i - 2], 1e-5) << i;
    EXPECT_NEAR(*std::max_element(sine.begin(), sine.end()), 1, 0.01);
}

TEST(RHalfBandDecimator, RemovesFrequenciesThatWouldAlias) {
    for (double frequency = 0.34; frequency < 0.5; frequency += 0.01) {
        const std::vector<float> rest = Halve(frequency);
        EXPECT_LT(*std::max_element(rest.begin(), rest.end()), 0.005) << frequency;
    }
}
