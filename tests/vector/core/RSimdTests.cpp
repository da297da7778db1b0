#include "vector/core/RSimd.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

TEST(RSimd, MixesInPlaceAsElsewhere) {
    constexpr int32_t count = 23;  // not a multiple of the number of floats in a vector
    std::vector<float> left(count + 1), right(count + 1), first(count), second(count);
    for (int32_t i = 0; i <= count; ++i) {
        left[i] = static_cast<float>(i);
        right[i] = static_cast<float>(100 - i * i);
    }
    RSimdMix2x2(first.data(), second.data(), left.data() + 1, right.data() + 1, count, 1, 2, -1, 0.5f);
    RSimdMix2x2(left.data() + 1, right.data() + 1, left.data() + 1, right.data() + 1, count, 1, 2, -1, 0.5f);
    for (int32_t i = 0; i < count; ++i) {
        const auto x = static_cast<float>(i + 1);
        EXPECT_EQ(first[i], x + 2 * (100 - x * x));
        EXPECT_EQ(second[i], -x + (100 - x * x) / 2);
        EXPECT_EQ(left[i + 1], first[i]);
        EXPECT_EQ(right[i + 1], second[i]);
    }
}

TEST(RSimd, FindsTheLargestMagnitudeAndTheSum) {
    std::vector<float> samples{-3, 1, 2, 0};
    EXPECT_EQ(RSimdMaxMagnitude(samples.data(), 4), 3);
    EXPECT_EQ(RSimdMaxMagnitude(samples.data(), 0), 0);
    EXPECT_EQ(RSimdSum(samples.data(), 0), 0);
    samples.resize(29, 0.5f);
    EXPECT_EQ(RSimdSum(samples.data(), 29), 12.5f);
    samples[28] = -std::numeric_limits<float>::infinity();
    EXPECT_EQ(RSimdMaxMagnitude(samples.data(), 29), std::numeric_limits<float>::infinity());
    samples[5] = std::nanf("");
    EXPECT_TRUE(std::isnan(RSimdMaxMagnitude(samples.data(), 29)));
}

TEST(RSimd, RampsFromTheFirstSample) {
    std::vector<float> samples(3, 1.0f);
    RFloatGainRamp(samples.data(), samples.data(), 3, 1, 0.5f);
    EXPECT_EQ(samples, (std::vector<float>{1, 1.5f, 2}));
}
