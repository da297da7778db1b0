#include "dsp/crossovers/RLinearPhaseCrossover.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>
#include <vector>

#include "AllocationCount.h"
#include "dsp/Spectrum.h"

namespace {

constexpr double sampleRate = 44'100;
constexpr int32_t latency = RLinearPhaseCrossover::latency;
using Sound = std::vector<float>;
using Limits = std::vector<double>;

// Feeds a crossover with one piece of sound after another, and appends its output to `bands`. Bands that the
// layout lacks stay silent. The second channel gets the sound twice as loud, and the third one three times.
struct Splitter {
    explicit Splitter(bool constantQ = false, int32_t newChannelCount = 1)
        : crossover(constantQ), channelCount(newChannelCount), bands(bandCount * newChannelCount) {
        crossover.Prepare(channelCount, sampleRate);
    }

    void Process(std::span<const float> sound, size_t blockSize = 8'192) {
        for (; !sound.empty(); sound = sound.subspan(std::min(blockSize, sound.size())))
            ProcessBlock(sound.first(std::min(blockSize, sound.size())));
    }

    void ProcessBlock(std::span<const float> block) {
        std::vector<Sound> channels(channelCount);
        std::vector<const float*> inputs;
        for (Sound& channel : channels) {
            for (const float sample : block)
                channel.push_back(static_cast<float>(inputs.size() + 1) * sample);
            inputs.push_back(channel.data());
        }
        std::vector<float*> outputs;
        for (Sound& band : bands) {
            band.resize(band.size() + block.size());
            outputs.push_back(&*(band.end() - static_cast<int32_t>(block.size())));
        }
        std::array<float* const*, bandCount> outputsOfBands;
        for (size_t band = 0; band < bandCount; ++band)
            outputsOfBands[band] = &outputs[band * channelCount];
        crossover.Process(inputs.data(), outputsOfBands.data(), static_cast<int32_t>(block.size()));
    }

    static constexpr size_t bandCount = RCrossover::maximalBandCount;
    RLinearPhaseCrossover crossover;
    int32_t channelCount;
    std::vector<Sound> bands;  // all channels of the lowest band, then those of the next
};

// Returns the impulse response of each band.
std::vector<Sound> GetImpulseResponses(const Limits& limits, bool constantQ = false) {
    Splitter splitter(constantQ);
    splitter.crossover.Design(limits, {});
    Sound impulse(2 * latency);
    impulse[0] = 1;
    splitter.Process(impulse);
    return splitter.bands;
}

Sound MakeTone(double frequency, size_t length) {
    Sound tone(length);
    for (size_t i = 0; i < length; ++i)
        tone[i] = static_cast<float>(std::sin(2 * std::numbers::pi * frequency / sampleRate * i));
    return tone;
}

}  // namespace

TEST(RLinearPhaseCrossover, GivesTwoBandsThatAddUpToTheInput) {
    for (const double limit : {0.0, 20.0, 1'000.0, 20'000.0, 1e6}) {
        for (const bool constantQ : {false, true}) {
            const auto bands = GetImpulseResponses({limit}, constantQ);
            for (int32_t i = 0; i < 2 * latency; ++i)
                ASSERT_NEAR(bands[0][i] + bands[1][i], i == latency, 1e-6) << limit << " Hz, sample " << i;
        }
    }
}

TEST(RLinearPhaseCrossover, BandsAboveHalfTheSampleRateAreSilent) {
    for (const bool constantQ : {false, true}) {
        const auto bands = GetImpulseResponses({1'000, 30'000}, constantQ);
        EXPECT_NEAR(ToDecibels(GetResponse(bands[1], 15'000, sampleRate)), 0, 0.01);
        EXPECT_LT(ToDecibels(GetResponse(bands[2], 15'000, sampleRate)), -100);
    }
}

TEST(RLinearPhaseCrossover, SeparatesSixBandsWithoutTurningTheirPhase) {
    constexpr double limits[] = {0, 1'000, 3'000, 6'000, 10'000, 15'000, sampleRate / 2};
    const auto bands = GetImpulseResponses({limits + 1, limits + 6});
    for (double frequency = 0; frequency < sampleRate / 2; frequency += 200) {
        const auto delay = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate * latency);
        std::complex<double> sum = 0;
        for (size_t band = 0; band < 6; ++band) {
            const auto response = GetResponse(bands[band], frequency, sampleRate) / delay;
            sum += response;
            if (frequency > limits[band] - 400 && frequency < limits[band + 1] + 400)
                EXPECT_LT(std::abs(std::arg(response)), 0.03) << frequency;
            else
                EXPECT_LT(ToDecibels(response), -100) << "band " << band << " at " << frequency;
        }
        EXPECT_LT(std::abs(sum - 1.0), 1e-4) << frequency;
    }
}

TEST(RLinearPhaseCrossover, TheBandBetweenLimitsThatCrossIsSilent) {
    const auto bands = GetImpulseResponses({5'000, 1'000});
    EXPECT_NEAR(ToDecibels(GetResponse(bands[0], 2'000, sampleRate)), 0, 0.01);
    EXPECT_LT(ToDecibels(GetResponse(bands[1], 2'000, sampleRate)), -100);
    EXPECT_LT(ToDecibels(GetResponse(bands[2], 2'000, sampleRate)), -100);
}

TEST(RLinearPhaseCrossover, HasTheSameSlopeEverywhereWithAConstantQ) {
    const auto getLevel = [&](double limit, double frequency) {
        return ToDecibels(GetResponse(GetImpulseResponses({limit}, true)[0], frequency, sampleRate));
    };
    for (const double limit : {1'000.0, 2'000.0, 8'000.0}) {
        EXPECT_NEAR(getLevel(limit, limit), -6, 0.1);
        EXPECT_NEAR(getLevel(limit, 1.25 * limit), getLevel(4'000, 5'000), 0.5);
    }
}

TEST(RLinearPhaseCrossover, SoundsTheSameInBlocksOfAnyLength) {
    const auto split = [](size_t blockSize) {
        Splitter splitter;
        for (const double limit : {500.0, 700.0, 3'000.0}) {
            splitter.crossover.Design(Limits{100, limit}, {});
            splitter.Process(MakeTone(limit, 5'001), blockSize);
        }
        return splitter.bands;
    };
    const auto expected = split(8'192);
    for (const size_t blockSize : {1, 64, 1'024, 1'500})
        EXPECT_EQ(split(blockSize), expected) << blockSize;
}

TEST(RLinearPhaseCrossover, KeepsChannelsApart) {
    Splitter splitter(false, 3);
    splitter.crossover.Design(Limits{300, 2'000}, {});
    splitter.Process(MakeTone(290, 5'000));
    for (size_t i = 0; i < splitter.bands.size(); ++i) {
        const Sound& first = splitter.bands[i / 3 * 3];
        const float gain = static_cast<float>(i % 3 + 1);
        for (size_t frame = 0; frame < first.size(); ++frame)
            ASSERT_NEAR(splitter.bands[i][frame], gain * first[frame], 1e-5) << i;
    }
}

TEST(RLinearPhaseCrossover, DoesNotClickWhenLimitsJump) {
    const Sound hum = MakeTone(100, 30'000);
    Splitter splitter;
    splitter.crossover.Design(Limits{100, 400, 1'200, 4'000, 10'000}, {});
    splitter.Process(std::span(hum).first(15'000));
    splitter.crossover.Design(Limits{130, 500, 1'600, 5'000, 13'000}, {});
    splitter.Process(std::span(hum).subspan(15'000));
    const Sound& highest = splitter.bands.back();
    EXPECT_LT(ToDecibels(*std::max_element(highest.begin() + 15'000, highest.end())), -95);
}

TEST(RLinearPhaseCrossover, LosesNothingWhenBandsComeAndGo) {
    const Limits layouts[] = {{3'000}, {1'000, 3'000, 6'000, 9'000, 12'000}, {4'000, 9'000}, {500, 5'000}};
    const Sound tone = MakeTone(2'000, 60'000);
    Splitter splitter;
    for (size_t i = 0; i < 60; ++i) {
        // At first, each layout stays for 5,000 frames. Later, they follow so closely that no crossfade is
        // finished.
        if (i % 5 == 0 || i > 30) splitter.crossover.Design(layouts[(i < 30 ? i / 5 : i) % 4], {});
        splitter.Process(std::span(tone).subspan(1'000 * i, 1'000));
    }
    for (size_t i = 0; i < tone.size(); ++i) {
        float sum = 0;
        for (const Sound& band : splitter.bands)
            sum += band[i];
        ASSERT_NEAR(sum, i < latency ? 0 : tone[i - latency], 1e-4) << i;
    }
}

TEST(RLinearPhaseCrossover, ForgetsTheSoundButNotTheLimits) {
    const Limits limits{1'000, 3'000};
    const auto expected = GetImpulseResponses(limits);
    for (const bool prepares : {false, true}) {
        // Stops in the middle of a hop, while new filters are being designed.
        Splitter splitter;
        if (prepares) splitter.crossover.Prepare(1, 2 * sampleRate);
        splitter.crossover.Design(Limits{500}, {});
        splitter.Process(MakeTone(700, 3'000));
        splitter.crossover.Design(limits, {});
        splitter.Process(MakeTone(700, 500));
        if (prepares)
            splitter.crossover.Prepare(1, sampleRate);
        else
            splitter.crossover.Reset();

        splitter.bands.assign(Splitter::bandCount, {});
        Sound impulse(2 * latency);
        impulse[0] = 1;
        splitter.Process(impulse);
        for (size_t band = 0; band < Splitter::bandCount; ++band) {
            for (size_t i = 0; i < impulse.size(); ++i)
                ASSERT_NEAR(splitter.bands[band][i], expected[band][i], 1e-9) << band << ' ' << i;
        }
    }
}

TEST(RLinearPhaseCrossover, PassesASingleBandWithoutLatency) {
    const Sound tone = MakeTone(440, 5'000);
    Splitter splitter;
    splitter.Process(tone);
    EXPECT_EQ(splitter.bands[0], tone);
}

TEST(RLinearPhaseCrossover, AllocatesNothingWhileItsLimitsMove) {
    RLinearPhaseCrossover crossover(true);
    crossover.Prepare(1, sampleRate);
    std::array<float, 700> input{}, output{};
    const float* const inputs[] = {input.data()};
    float* const outputs[] = {output.data()};
    float* const* const bands[] = {outputs, outputs, outputs, outputs, outputs, outputs};
    const int64_t before = allocationCount;
    for (int32_t step = 0; step < 50; ++step) {
        const double limits[] = {100.0 + step, 1'000.0 + 100 * step, 2'000, 4'000, 8'000};
        crossover.Design(std::span(limits).first(step % 6), {});
        crossover.Process(inputs, bands, 700);
    }
    EXPECT_EQ(allocationCount, before);
}
