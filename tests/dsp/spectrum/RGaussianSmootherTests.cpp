#include "dsp/spectrum/RGaussianSmoother.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

TEST(RGaussianSmoother, SpreadsAPointAsABellCurveRoundTheCycle) {
    constexpr int32_t length = 8'192;
    RGaussianSmoother smoother;
    for (const double width : {1.0, 10.2, 30.0, 30.5, 30.9, 256.0}) {
        smoother.SetWidth(width);
        std::vector<float> cycle(length);
        cycle[3] = 1;
        smoother.Apply(cycle);

        const auto weigh = [&](int32_t distance) {
            return std::abs(distance) > std::ceil(width) ? 0 : std::exp(-std::pow(2 * distance / width, 2));
        };
        double sum = 0;
        for (int32_t distance = -256; distance <= 256; ++distance)
            sum += weigh(distance);
        for (int32_t i = 0; i < length; ++i) {
            const int32_t distance = (i - 3 + length / 2) % length - length / 2;
            ASSERT_NEAR(cycle[i], weigh(distance) / sum, 1e-7) << "width " << width << ", point " << i;
        }
    }
}

TEST(RGaussianSmoother, TakesCyclesOfAnotherLength) {
    RGaussianSmoother smoother;
    std::vector<float> cycle{1, 2, 3, 4};
    smoother.Apply(cycle);
    for (int32_t i = 0; i < 4; ++i)
        EXPECT_NEAR(cycle[i], i + 1, 1e-6) << "no width yet";

    smoother.SetWidth(100);
    smoother.Apply(cycle);
    for (const float point : cycle)
        EXPECT_NEAR(point, 2.5, 1e-3) << "many times round the cycle";

    cycle.assign(1'024, 0.7f);
    smoother.Apply(cycle);
    for (const float point : cycle)
        EXPECT_NEAR(point, 0.7, 1e-6);

    smoother.SetWidth(0);
    const std::vector<float> point{0, 1, 0, 0};
    cycle = point;
    smoother.Apply(cycle);
    EXPECT_EQ(cycle, point) << "no width any more";
}
