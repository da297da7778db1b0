#include "vector/math/ComplexMath.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "vector/EveryVariant.h"
#include "vector/ExpectChecks.h"
#include "vector/dispatch/RVecFloatControl.h"

namespace {

constexpr float pi = 3.14159274f;

// Returns numbers of all magnitudes and directions, enough of them for whole groups and a rest.
std::vector<RVecComplex> Spiral(float smallest, float largest) {
    std::vector<RVecComplex> numbers;
    for (float radius = smallest; radius < largest; radius *= 1.37f) {
        const double angle = double(numbers.size()) * 0.777;
        numbers.push_back({float(radius * std::cos(angle)), float(radius * std::sin(angle))});
    }
    return numbers;
}

}  // namespace

TEST(ComplexMath, MagnitudeAndPhaseOfOrdinaryNumbers) {
    const std::vector<RVecComplex> src = Spiral(1e-16f, 1e18f);
    std::vector<float> magnitudes(src.size()), phases(src.size());
    InEveryVariant([&] {
        RVecMagnitudeComplex(src.data(), magnitudes.data(), int32_t(src.size()));
        RVecPhaseComplex(src.data(), phases.data(), int32_t(src.size()));
        for (size_t i = 0; i < src.size(); ++i) {
            const double re = src[i].re, im = src[i].im;
            EXPECT_NEAR(1, magnitudes[i] / std::hypot(re, im), 3e-7);
            EXPECT_NEAR(std::atan2(im, re), phases[i], 6e-7);
        }
    });
}

TEST(ComplexMath, MagnitudesBeyondTheRange) {
    // Variants that compute in float lose numbers that are too small or too large to be squared.
    const struct {
        RVecComplex z;
        float baseline, faster;
    } cases[] = {{{0, -0.0f}, 0, 0},       {{INFINITY, 1}, INFINITY, INFINITY},
                 {{3, -4}, 5, 5},          {{1e20f, 0}, 1e20f, INFINITY},
                 {{1e-25f, 0}, 1e-25f, 0}, {{-3e38f, 3e38f}, INFINITY, INFINITY}};
    for (const auto& [z, baseline, faster] : cases) {
        const std::vector<RVecComplex> src = {z, {1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}, z};
        std::vector<float> dst(9);
        InEveryVariant([&] {
            RVecMagnitudeComplex(src.data(), dst.data(), 9);
            const float wanted = RVecDispatchIndex == RVecVariantSse2 ? baseline : faster;
            EXPECT_EQ(wanted, dst[0]);
            EXPECT_EQ(wanted, dst[8]);
            EXPECT_EQ(1, dst[4]);
        });
    }
    const RVecComplex unknown[] = {{NAN, INFINITY}, {1, NAN}};
    float dst[2];
    InEveryVariant([&] {
        RVecMagnitudeComplex(unknown, dst, 2);
        EXPECT_TRUE(std::isnan(dst[0]) && std::isnan(dst[1]));
    });
}

TEST(ComplexMath, PhasesOfSpecialNumbers) {
    const struct {
        RVecComplex z;
        float phase;
    } cases[] = {
        {{1, 0}, 0},
        {{1, -0.0f}, -0.0f},
        {{-1, 0}, pi},
        {{-1, -0.0f}, -pi},
        {{0, 1}, pi / 2},
        {{-0.0f, -1}, -pi / 2},
        {{-INFINITY, -5}, -pi},
        {{INFINITY, INFINITY}, pi / 4},
        {{-INFINITY, -INFINITY}, -3 * pi / 4},
        {{3, INFINITY}, pi / 2},
        {{-3, -INFINITY}, -pi / 2},
        {{1e-40f, 1}, pi / 2},  // beyond the range of the quotient
        {{1e-20f, -1e20f}, -pi / 2},
    };
    std::vector<RVecComplex> src;
    for (const auto& c : cases)
        src.push_back(c.z);
    std::vector<float> dst(src.size());
    InEveryVariant([&] {
        RVecPhaseComplex(src.data(), dst.data(), int32_t(src.size()));
        for (size_t i = 0; i < src.size(); ++i) {
            EXPECT_FLOAT_EQ(cases[i].phase, dst[i]) << src[i].re << ", " << src[i].im;
            EXPECT_EQ(std::signbit(cases[i].phase), std::signbit(dst[i])) << src[i].re << ", " << src[i].im;
        }
        if (RVecDispatchIndex == RVecVariantSse2) return;  // this variant follows atan2 in the other cases
        const RVecComplex more[] = {{0, 0}, {-0.0f, -0.0f}, {INFINITY, -5}, {-NAN, 1}, {2, -NAN}};
        RVecPhaseComplex(more, dst.data(), 5);
        for (int i = 0; i < 5; ++i) {
            EXPECT_FALSE(std::signbit(dst[i])) << i;
            EXPECT_EQ(i >= 3, std::isnan(dst[i])) << i;
        }
        EXPECT_EQ(0u, RVecGetMxcsr() & 0x11);  // no invalid operation, no underflow
    });
}

TEST(ComplexMath, ChecksItsArguments) {
    InEveryVariant([] {
        ExpectChecks("magnitude", RVecMagnitudeComplex);
        ExpectChecks("phase", RVecPhaseComplex);
    });
}
