#include "dsp/RLinearPhaseCrossover.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "AllocationCount.h"
#include "dsp/Spectrum.h"

namespace {

constexpr double sampleRate = 44'100;
constexpr int32_t latency = RLinearPhaseCrossover::Latency;

// What each band makes of a single 1.
std::vector<std::vector<float>> GetImpulseResponses(RLinearPhaseCrossover& crossover, size_t bandCount) {
    RLinearPhaseCrossoverChannel channel;
    channel.Reset();
    std::vector<std::vector<float>> bands(bandCount, std::vector<float>(2 * latency));
    for (size_t band = 0; band < bandCount; ++band) {
        float* const samples = bands[band].data();
        samples[0] = 1;
        crossover.ProcessBand(channel, static_cast<int32_t>(band), samples, samples, 2 * latency);
    }
    return bands;
}

}  // namespace

TEST(RLinearPhaseCrossover, GivesTwoBandsThatAddUpToTheInput) {
    RLinearPhaseCrossover crossover;
    for (const double edge : {20.0, 1'000.0, 20'000.0, 1e6}) {
        for (const bool constantQ : {false, true}) {
            crossover.Design({&edge, 1}, sampleRate, constantQ);
            const auto bands = GetImpulseResponses(crossover, 2);
            for (int32_t i = 0; i < 2 * latency; ++i)
                ASSERT_NEAR(bands[0][i] + bands[1][i], i == latency, 1e-6) << edge << " Hz, sample " << i;
        }
    }
}

TEST(RLinearPhaseCrossover, LeavesNothingAboveAnEdgeThatTheSampleRateLacks) {
    constexpr double edges[] = {1'000, 20'000};
    RLinearPhaseCrossover crossover;
    for (const bool constantQ : {false, true}) {
        crossover.Design(edges, 22'050, constantQ);
        const auto bands = GetImpulseResponses(crossover, 3);
        EXPECT_NEAR(ToDecibels(GetResponse(bands[1], 5'000, 22'050)), 0, 0.2);
        EXPECT_LT(ToDecibels(GetResponse(bands[2], 5'000, 22'050)), -30);
    }
}

TEST(RLinearPhaseCrossover, SeparatesSixBandsWithoutTurningTheirPhase) {
    constexpr double edges[] = {0, 1'000, 3'000, 6'000, 10'000, 15'000, sampleRate / 2};
    RLinearPhaseCrossover crossover;
    crossover.Design({edges + 1, 5}, sampleRate, false);
    const auto bands = GetImpulseResponses(crossover, 6);
    for (double frequency = 0; frequency < sampleRate / 2; frequency += 200) {
        const auto delay = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate * latency);
        std::complex<double> sum = 0;
        for (size_t band = 0; band < 6; ++band) {
            const auto response = GetResponse(bands[band], frequency, sampleRate) / delay;
            sum += response;
            if (frequency > edges[band] - 400 && frequency < edges[band + 1] + 400)
                EXPECT_LT(std::abs(std::arg(response)), 0.03) << frequency;
            else
                EXPECT_LT(ToDecibels(response), -100) << "band " << band << " at " << frequency;
        }
        EXPECT_LT(std::abs(sum - 1.0), 1e-4) << frequency;
    }
}

TEST(RLinearPhaseCrossover, HasTheSameSlopeEverywhereWithAConstantQ) {
    RLinearPhaseCrossover crossover;
    const auto getLevel = [&](double edge, double frequency) {
        crossover.Design({&edge, 1}, sampleRate, true);
        return ToDecibels(GetResponse(GetImpulseResponses(crossover, 2)[0], frequency, sampleRate));
    };
    for (const double edge : {1'000.0, 2'000.0, 8'000.0}) {
        EXPECT_NEAR(getLevel(edge, edge), -6, 0.1);
        EXPECT_NEAR(getLevel(edge, 1.25 * edge), getLevel(4'000, 5'000), 0.5);
    }
}

TEST(RLinearPhaseCrossover, AllocatesNothingWhileItsEdgesMove) {
    RLinearPhaseCrossover crossover;
    RLinearPhaseCrossoverChannel channel;
    channel.Reset();
    std::vector<float> sound(2'048);
    const int64_t before = allocationCount;
    for (int32_t step = 0; step < 20; ++step) {
        const double edges[] = {100.0 + step, 1'000.0 + 100 * step};
        crossover.Design(edges, sampleRate, step % 2 == 1);
        for (int32_t band = 0; band < 3; ++band)
            crossover.ProcessBand(channel, band, sound.data(), sound.data(), 2'048);
    }
    EXPECT_EQ(allocationCount, before);
}
