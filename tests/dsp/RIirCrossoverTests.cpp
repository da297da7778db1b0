#include "dsp/RIirCrossover.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "dsp/Spectrum.h"

namespace {

constexpr double sampleRate = 48'000;
constexpr double frequencies[] = {100, 400, 1'200, 4'000, 10'000};
constexpr int32_t length = 1 << 14;

// What a crossover makes of a single 1: a sound for each band.
std::vector<std::vector<double>> GetImpulseResponses(const RIirCrossover& crossover, size_t bandCount) {
    RIirCrossoverChannel channel;
    std::vector<std::vector<double>> bands(bandCount, std::vector<double>(length));
    std::vector<double> input(length);
    input[0] = 1;
    int32_t count = 0;
    for (int32_t done = 0; done < length; done += count) {
        count = std::min(length - done, count % 500 + 37);  // blocks of any size
        double* blocks[RIirCrossover::MaximalBandCount];
        std::transform(bands.begin(), bands.end(), blocks, [&](auto& band) { return band.data() + done; });
        crossover.Process(channel, input.data() + done, blocks, count);
    }
    return bands;
}

class EverySlope : public testing::TestWithParam<int32_t> {
protected:
    RCrossoverGeneralizedType slope = static_cast<RCrossoverGeneralizedType>(GetParam());
    RIirCrossover crossover;
};

}  // namespace

TEST_P(EverySlope, GivesBandsWithAFlatSum) {
    for (size_t bandCount = 2; bandCount <= 6; ++bandCount) {
        crossover.Design({frequencies, bandCount - 1}, sampleRate, slope);
        const auto bands = GetImpulseResponses(crossover, bandCount);
        std::vector<double> sum(length);
        for (const auto& band : bands)
            std::transform(band.begin(), band.end(), sum.begin(), sum.begin(), std::plus<>());
        RIirCrossoverChannel channel;
        std::vector<float> bypassed(length);
        bypassed[0] = 1;
        crossover.ProcessBypassed(channel, bypassed.data(), length);

        for (double frequency = 10; frequency < 23'900; frequency *= 1.1) {
            const auto response = GetResponse(sum, frequency, sampleRate);
            EXPECT_NEAR(ToDecibels(response), 0, 0.001) << bandCount << " bands at " << frequency;
            // Bypassed sound has the same phase, too.
            EXPECT_LT(std::abs(response - GetResponse(bypassed, frequency, sampleRate)), 1e-4);
        }
    }
}

TEST_P(EverySlope, SeparatesTheBands) {
    const double edge = 1'000;
    crossover.Design({&edge, 1}, sampleRate, slope);
    const auto bands = GetImpulseResponses(crossover, 2);
    const double decibelsPerOctave = slope == RCrossoverGeneralizedType::Slope12 ? 12 : 24 * GetParam();
    for (const int32_t octaves : {0, 1}) {
        const double expected = -20 * std::log10(1 + std::exp2(octaves * decibelsPerOctave / 6));
        EXPECT_NEAR(ToDecibels(GetResponse(bands[0], edge * (1 + octaves), sampleRate)), expected, 1.5);
        EXPECT_NEAR(ToDecibels(GetResponse(bands[1], edge / (1 + octaves), sampleRate)), expected, 1.5);
    }
}

TEST_P(EverySlope, KeepsSilenceOutOfDenormalNumbers) {
    constexpr double high[] = {1'000, 2'000, 4'000, 8'000, 12'000};
    crossover.Design(high, sampleRate, slope);
    RIirCrossoverChannel channel;
    std::vector<std::vector<double>> bands(6, std::vector<double>(480));
    double* blocks[6];
    std::transform(bands.begin(), bands.end(), blocks, [](auto& band) { return band.data(); });
    std::vector<double> input(480, 1);
    for (int32_t block = 0; block < 200; ++block) {
        crossover.Process(channel, input.data(), blocks, 480);
        input.assign(480, 0);
    }
    for (const auto& band : bands) {
        for (const double sample : band) {
            ASSERT_LT(std::abs(sample), 1e-14);
            ASSERT_GT(std::abs(sample), 1e-200);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(RIirCrossover, EverySlope, testing::Range(0, 6));

TEST(RIirCrossover, GoesOnWhileItsFrequenciesMove) {
    RIirCrossover crossover;
    RIirCrossoverChannel channel;
    std::vector<double> low(64), high(64);
    double* const bands[] = {low.data(), high.data()};
    double last = 0, largestJump = 0;
    for (int32_t block = 0; block < 300; ++block) {
        const double frequency = 500 + block;
        crossover.Design({&frequency, 1}, sampleRate, RCrossoverGeneralizedType::Slope48);
        for (int32_t i = 0; i < 64; ++i)
            low[i] = std::sin((64 * block + i) * 0.05);
        crossover.Process(channel, low.data(), bands, 64);
        for (const double sample : low) {
            largestJump = std::max(largestJump, std::abs(sample - last));
            last = sample;
        }
    }
    EXPECT_LT(largestJump, 0.06);  // the tone itself moves by up to 0.05
}

TEST(RIirCrossover, StaysFiniteAtFrequenciesThatTheSampleRateLacks) {
    constexpr double beyond[] = {0, 8'000, 15'000, 20'000, 1e6};
    RIirCrossover crossover;
    crossover.Design(beyond, 22'050, RCrossoverGeneralizedType::Slope120);
    for (const auto& band : GetImpulseResponses(crossover, 6)) {
        for (const double sample : band)
            ASSERT_LT(std::abs(sample), 10);
    }
}
