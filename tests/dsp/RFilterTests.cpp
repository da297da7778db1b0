#include "dsp/RFilter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

#include "dsp/RBiquadCascade.h"
#include "dsp/Spectrum.h"
#include "foundation/RException.h"

using RAudioFilters::Filter;
using enum RFilterType;

namespace {

constexpr double sampleRate = 44'100;

// The sound that a filter makes of a single 1.
template <class Sample>
std::vector<Sample> GetImpulseResponse(const auto& process) {
    std::vector<Sample> sound(1 << 14);
    sound[0] = 1;
    process(sound.data(), static_cast<int32_t>(sound.size()));
    return sound;
}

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
        design.Design(expected.type, expected.gain, 3'000, sampleRate, expected.q);
        const auto response = GetImpulseResponse<double>([&](double* sound, int32_t count) {
            RVectorIIRFilter().FilterBlock(design, sound, sound, count);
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

TEST(RFilter, IsStableWhateverIsAskedOfIt) {
    for (int32_t type = 0; type < REnumCount<RFilterType>; ++type) {
        for (const double frequency : {-1.0, 0.0, 1e-9, 20.0, 20'000.0, 22'050.0, 1e9, HUGE_VAL}) {
            for (const double q : {-1.0, 0.0, 0.05, 20.0, 1e9}) {
                Filter design;
                design.Design(static_cast<RFilterType>(type), 24, frequency, sampleRate, q);
                // Both poles are inside the unit circle.
                EXPECT_LT(std::abs(design.negA2), 1) << type << " " << frequency << " " << q;
                EXPECT_LT(std::abs(design.negA1), 1 - design.negA2) << type << " " << frequency << " " << q;
            }
        }
    }
    Filter design;
    design.Design(LowPass, 0, 1'000, 0, 1);
    EXPECT_EQ(design, Filter());
    EXPECT_THROW(design.Design(static_cast<RFilterType>(11), 0, 1'000, sampleRate, 1), RException);
}

TEST(RFilter, DescribesItsType) {
    EXPECT_EQ(RFilterTypeDescription(LowPass, 2, " "), "Low-pass (24 dB/oct)");
    EXPECT_EQ(RFilterTypeDescription(HighPass6, 3, " "), "High-pass (18 dB/oct)");
    EXPECT_EQ(RFilterTypeDescription(AllPass, 1, ""), "All-pass(12 dB/oct)");
    EXPECT_EQ(RFilterTypeDescription(Peak, 5, " "), "Peak");
    EXPECT_EQ(RFilterTypeDescription(static_cast<RFilterType>(11), 1, " "), "");
}

// Beside the plain recursion, while the design changes and sound goes on.
TEST(RVectorIIRFilter, FollowsItsDesignWithoutLosingTheSound) {
    RVectorIIRFilter filter;
    Filter design;
    double z0 = 0, z1 = 0;
    for (int32_t block = 0; block < 40; ++block) {
        if (block % 3 == 0) design.Design(LowPass, 0, 500 + 40 * block, sampleRate, 2);
        const int32_t count = 7 * block;
        std::vector<float> floats(static_cast<size_t>(count));
        for (int32_t i = 0; i < count; ++i)
            floats[i] = static_cast<float>(i * 7919 % 100) / 100 - 0.5f;
        std::vector<double> doubles(floats.begin(), floats.end()), expected = doubles;
        for (double& sample : expected) {
            const double x = sample;
            sample = design.b0 * x + z0;
            z0 = design.b1 * x + z1 + design.negA1 * sample;
            z1 = design.b2 * x + design.negA2 * sample;
        }
        filter.FilterBlock(design, doubles.data(), doubles.data(), count);
        filter.FilterBlock(design, floats.data(), floats.data(), count);
        for (int32_t i = 0; i < count; ++i) {
            ASSERT_NEAR(doubles[i], expected[i], 1e-13) << block;
            ASSERT_NEAR(floats[i], expected[i], 1e-7) << block;
        }
    }
    filter.Release();  // nothing rings on
    std::vector<float> silence(10);
    filter.FilterBlock(design, silence.data(), silence.data(), 10);
    for (const float sample : silence)
        EXPECT_LT(std::abs(sample), 1e-14);
}

TEST(RBiquadCascade, RunsItsStagesInARow) {
    // Two stages and a rate below the frequency of the fourth: it lets the sound through.
    RBiquadCascade<4> prefilter = RDesignSideChainPrefilter(12'000);
    EXPECT_EQ(prefilter.stages[3], Filter());
    EXPECT_NE(prefilter.stages[2], Filter());

    prefilter = RDesignSideChainPrefilter(sampleRate);
    RBiquadCascade<4>::Filters filters;
    const auto response = GetImpulseResponse<float>(
        [&](float* sound, int32_t count) { prefilter.Process(filters, sound, sound, count); });
    EXPECT_LT(ToDecibels(GetResponse(response, 30, sampleRate)), -20);
    EXPECT_NEAR(ToDecibels(GetResponse(response, 1'371, sampleRate)), -2, 1);
    EXPECT_NEAR(ToDecibels(GetResponse(response, 20'000, sampleRate)), 13, 0.5);

    prefilter.stageCount = 0;
    const float source = 1;
    float untouched = 7;
    prefilter.Process(filters, &source, &untouched, 1);
    EXPECT_EQ(untouched, 7);
}

TEST(RBiquadCascade, ForgetsWhatAStageHeardBeforeItWasOff) {
    RBiquadCascade<2> cascade;
    for (Filter& stage : cascade.stages)
        stage.Design(LowPass, 0, 50, sampleRate, 0.7);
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

TEST(RAllpassBank, TurnsTwoChainsAQuarterApart) {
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
