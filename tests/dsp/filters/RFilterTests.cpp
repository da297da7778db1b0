#include "dsp/filters/RFilter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <utility>
#include <vector>

#include "dsp/Spectrum.h"
#include "dsp/filters/RBiquadCascade.h"
#include "foundation/RException.h"

using RAudioFilters::Filter;
using enum RFilterType;

namespace {

constexpr double sampleRate = 44'100;

}  // namespace

TEST(RFilter, HasTheLevelsOfItsType) {
    constexpr double silence = -60;  // or less
    const struct {
        RFilterType type;
        double gain, q, low, middle, high;  // levels in dB: near 0 Hz, at 3 kHz, near half the sample rate
    } cases[] = {
        {Peak, 6, 1, 0, 6, 0},
        {Peak, -12, 4, 0, -12, 0},
        {LowShelf, 6, 0.7, 6, 3, 0},
        {HighShelf, -6, 0.7, 0, -3, -6},
        {LowPass, 0, 0.5, 0, -6, silence},
        {HighPass, 0, 2, silence, 6, 0},
        {LowPass6, 0, 1, 0, -3, -13.5},
        {HighPass6, 0, 1, silence, -3, 0},
        {BandPass, 0, 2, silence, 0, silence},
        {Notch, 0, 2, 0, silence, 0},
        {AllPass, 0, 0.3, 0, 0, 0},
        {AllPass6, 0, 1, 0, 0, 0},
    };
    for (const auto& expected : cases) {
        Filter design;
        design.Design({.type = expected.type, .frequency = 3'000, .q = expected.q, .gainDb = expected.gain},
                      sampleRate);
        const auto response = GetImpulseResponse<double>([&](double* sound, int32_t count) {
            RVectorIIRFilter<double> filter;
            filter.SetDesign(design);
            std::transform(sound, sound + count, sound, [&](double x) { return filter.Tick(x); });
        });
        const std::pair<double, double> points[] = {
            {1, expected.low}, {3'000, expected.middle}, {22'049, expected.high}};
        for (const auto& [frequency, level] : points) {
            const double found = ToDecibels(GetResponse(response, frequency, sampleRate));
            EXPECT_NEAR(std::max(found, silence), level, 0.15)
                << RGetEnumName(expected.type) << " at " << frequency;
        }
    }
}

TEST(RFilter, IsStableWithAnyParameters) {
    for (int32_t type = 0; type < REnumCount<RFilterType>; ++type) {
        for (const double frequency : {-1.0, 0.0, 1e-9, 20.0, 20'000.0, 22'050.0, 1e9, HUGE_VAL}) {
            for (const double q : {-1.0, 0.0, 0.05, 20.0, 1e9}) {
                Filter design;
                design.Design(
                    {.type = static_cast<RFilterType>(type), .frequency = frequency, .q = q, .gainDb = 24},
                    sampleRate);
                // Both poles are inside the unit circle.
                EXPECT_LT(std::abs(design.negA2), 1) << type << " " << frequency << " " << q;
                EXPECT_LT(std::abs(design.negA1), 1 - design.negA2) << type << " " << frequency << " " << q;
            }
        }
    }
    Filter design;
    design.Design({.type = LowPass, .frequency = 1'000, .q = 1}, 0);
    EXPECT_EQ(design, Filter());
    EXPECT_THROW(
        design.Design({.type = static_cast<RFilterType>(11), .frequency = 1'000, .q = 1}, sampleRate),
        RException);
}

TEST(RFilter, DescribesItsType) {
    EXPECT_EQ(RFilterTypeDescription(LowPass, 2, " "), "Low-pass (24 dB/oct)");
    EXPECT_EQ(RFilterTypeDescription(HighPass6, 3, " "), "High-pass (18 dB/oct)");
    EXPECT_EQ(RFilterTypeDescription(AllPass, 1, ""), "All-pass(12 dB/oct)");
    EXPECT_EQ(RFilterTypeDescription(Peak, 5, " "), "Peak");
    EXPECT_EQ(RFilterTypeDescription(static_cast<RFilterType>(11), 1, " "), "");
}

TEST(RVectorIIRFilter, NeverThumpsWhenItsDesignJumps) {
    using Frame = double __attribute__((vector_size(16)));
    for (int32_t index = 0; index < REnumCount<RFilterType>; ++index) {
        const auto type = static_cast<RFilterType>(index);
        // These types pass a constant unchanged, whatever their cutoff and their Q are.
        const bool keepsConstants = type == Peak || type == HighShelf || type == LowPass || type == LowPass6;
        std::minstd_rand random;
        RVectorIIRFilter<Frame> filter;  // one channel gets a tone, the other one a constant
        double peak = 0;
        for (int32_t i = 0; i < 200'000; ++i) {
            if (i % 32 == 0) {
                Filter design;
                const double frequency = std::array{20, 200, 2'000, 20'000}[random() / 64 % 4];
                const double q = std::array{0.5, 0.7, 1.0, 2.0}[random() / 64 % 4];
                design.Design({.type = type, .frequency = frequency, .q = q, .gainDb = 6}, sampleRate);
                filter.SetDesign(design);
            }
            const Frame y = filter.Tick(Frame{std::sin(i * 0.02), 0.5});
            peak = std::max(peak, std::abs(y[0]));
            if (keepsConstants && i > 50'000) {
                ASSERT_NEAR(y[1], 0.5, 1e-6) << RGetEnumName(type);
            }
        }
        EXPECT_LT(peak, 4) << RGetEnumName(type);
    }
}

// With a cutoff near half the sample rate, the internal state of a filter is many times as loud as its
// output.
TEST(RVectorIIRFilter, NeverThumpsWhenItsCutoffFallsFromTheTop) {
    for (int32_t index = 0; index < REnumCount<RFilterType>; ++index) {
        const auto type = static_cast<RFilterType>(index);
        for (const double tone : {0.3, 0.45, 0.49, 0.499}) {  // frequencies are fractions of the sample rate
            for (const double cutoff : {0.3, 0.45, 0.49}) {
                RVectorIIRFilter<double> filter;
                double peak = 0;
                for (int32_t i = 0; i < 20'000; ++i) {
                    Filter design;
                    design.Design(
                        {.type = type, .frequency = i < 10'000 ? cutoff : 0.0005, .q = 0.7, .gainDb = 6}, 1);
                    filter.SetDesign(design);
                    const double y = filter.Tick(std::sin(2 * std::numbers::pi * tone * i));
                    if (i >= 10'000) peak = std::max(peak, std::abs(y));
                }
                EXPECT_LT(peak, 3) << RGetEnumName(type) << " " << tone << " " << cutoff;
            }
        }
    }
}

TEST(RBiquadCascade, RunsItsStagesInSeries) {
    RBiquadCascade<3> cascade;
    RBiquadCascade<3>::Filters filters;
    for (Filter& stage : cascade.stages)
        stage.Design({.type = LowPass, .frequency = 3'000, .q = 0.5}, sampleRate);  // -6 dB at 3 kHz
    const auto response = GetImpulseResponse<float>(
        [&](float* sound, int32_t count) { cascade.Process(filters, sound, sound, count); });
    EXPECT_NEAR(ToDecibels(GetResponse(response, 3'000, sampleRate)), -18.06, 0.01);

    cascade.stageCount = 0;
    const float source = 0.3f;
    float copy = 0;
    cascade.Process(filters, &source, &copy, 1);
    EXPECT_EQ(copy, source);
}

TEST(RBiquadCascade, AStageThatIsSwitchedOnAgainHasForgottenItsSound) {
    RBiquadCascade<2> cascade;
    for (Filter& stage : cascade.stages)
        stage.Design({.type = LowPass, .frequency = 50, .q = 0.7}, sampleRate);
    RBiquadCascade<2>::Filters filters;
    std::vector<float> sound(4'410, 1.0f);
    for (const int32_t stageCount : {2, 1, 1}) {
        cascade.stageCount = stageCount;
        cascade.Process(filters, sound.data(), sound.data(), 4'410);
        std::fill(sound.begin(), sound.end(), 0.0f);
    }
    cascade.stageCount = 2;
    cascade.Process(filters, sound.data(), sound.data(), 4'410);
    for (const float sample : sound)
        ASSERT_LT(std::abs(sample), 1e-6);
}
