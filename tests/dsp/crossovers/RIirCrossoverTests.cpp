#include "dsp/crossovers/RIirCrossover.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <random>
#include <vector>

#include "AllocationCount.h"
#include "dsp/Spectrum.h"
#include "vector/EveryVariant.h"

namespace {

using enum RCrossoverGeneralizedType;
using Sound = std::vector<float>;
using Limits = std::vector<double>;

constexpr double sampleRate = 48'000;
const Limits usualLimits{100, 400, 1'200, 4'000, 10'000};

Sound MakeImpulse(size_t length) {
    Sound impulse(length);
    impulse[0] = 1;
    return impulse;
}

// A tone from 100 Hz to 18 kHz.
Sound MakeSweep(size_t length) {
    Sound sweep(length);
    for (size_t i = 0; i < length; ++i) {
        const double time = static_cast<double>(i) / static_cast<double>(length);
        sweep[i] = static_cast<float>(std::sin(0.0025 * static_cast<double>(length) * std::exp(5.2 * time)));
    }
    return sweep;
}

struct Splitting {
    // Returns result[band][channel]. Before every 32 frames, `move` may change the limits.
    std::vector<std::vector<Sound>> Split(const std::vector<Sound>& input, int32_t blockSize = 32,
                                          const std::function<void(Limits&)>& move = {}) {
        const auto length = static_cast<int32_t>(input[0].size());
        std::vector<std::vector<Sound>> result(limits.size() + 1,
                                               std::vector<Sound>(input.size(), Sound(input[0].size())));
        RIirCrossover crossover;
        crossover.Prepare(static_cast<int32_t>(input.size()), sampleRate);
        for (int32_t first = 0, count; first < length; first += count) {
            if (first % 32 == 0) {
                if (move) move(limits);
                crossover.Design(limits, slope);
            }
            count = std::min({blockSize, length - first, move ? 32 - first % 32 : length});
            std::vector<const float*> inputs;
            for (const Sound& channel : input)
                inputs.push_back(&channel[static_cast<size_t>(first)]);
            std::vector<std::vector<float*>> outputs(result.size());
            std::vector<float* const*> bands;
            for (size_t band = 0; band < result.size(); ++band) {
                for (Sound& channel : result[band])
                    outputs[band].push_back(&channel[static_cast<size_t>(first)]);
                bands.push_back(outputs[band].data());
            }
            crossover.Process(inputs.data(), bands.data(), count);
        }
        return result;
    }

    Sound GetSum(const Sound& input, const std::function<void(Limits&)>& move) {
        Sound sum(input.size());
        for (const auto& band : Split({input}, 32, move))
            std::transform(band[0].begin(), band[0].end(), sum.begin(), sum.begin(), std::plus());
        return sum;
    }
    float GetPeak(const Sound& input, const std::function<void(Limits&)>& move) {
        const Sound sum = GetSum(input, move);
        const auto [lowest, highest] = std::minmax_element(sum.begin(), sum.end());
        return std::max(-*lowest, *highest);
    }

    RCrossoverGeneralizedType slope = Slope24;
    Limits limits = usualLimits;
};

// Output buffers for all bands of one channel.
struct Outputs {
    explicit Outputs(size_t length) {
        for (size_t i = 0; i < bands.size(); ++i) {
            bands[i].resize(length);
            channels[i] = bands[i].data();
            pointers[i] = &channels[i];
        }
    }
    float GetSum(size_t limitCount, size_t frame) const {
        float sum = 0;
        for (size_t band = 0; band <= limitCount; ++band)
            sum += bands[band][frame];
        return sum;
    }

    std::array<Sound, 6> bands;
    std::array<float*, 6> channels;
    std::array<float* const*, 6> pointers;
};

// Returns a band computed in the plainest way: with low-passes at the limits above it, a high-pass at its
// lower limit, and all-passes at the limits further below.
std::vector<double> GetPlainBand(const Sound& input, size_t band, RCrossoverGeneralizedType slope) {
    using enum RFilterType;
    std::vector<double> sound(input.begin(), input.end());
    const auto filter = [&](RFilterType type, double frequency, double q, double sign) {
        RAudioFilters::Filter design;
        design.Design({.type = type, .frequency = frequency, .q = q}, sampleRate);
        double z0 = 0, z1 = 0;
        for (double& sample : sound) {
            const double x = sign * sample;
            sample = design.b0 * x + z0;
            z0 = design.b1 * x + z1 + design.negA1 * sample;
            z1 = design.b2 * x + design.negA2 * sample;
        }
    };
    for (size_t limit = 0; limit < usualLimits.size(); ++limit) {
        const RFilterType type = limit >= band ? LowPass : limit + 1 == band ? HighPass : AllPass;
        if (slope == Slope12) {
            filter(type == AllPass ? AllPass6 : type, usualLimits[limit], 0.5, type == LowPass ? 1 : -1);
            continue;
        }
        const auto sectionCount = static_cast<int32_t>(slope);
        for (int32_t i = 0; i < (type == AllPass ? 1 : 2) * sectionCount; ++i)
            filter(type, usualLimits[limit], RButterworthQ(i % sectionCount, sectionCount), 1);
    }
    return sound;
}

class EverySlope : public Splitting, public testing::TestWithParam<int32_t> {
protected:
    EverySlope() { slope = static_cast<RCrossoverGeneralizedType>(GetParam()); }
};

}  // namespace

TEST_P(EverySlope, GivesTheBandsOfPlainFilters) {
    const Sound sweep = MakeSweep(50'000);
    const auto bands = Split({sweep});
    for (size_t band = 0; band < bands.size(); ++band) {
        const auto plain = GetPlainBand(sweep, band, slope);
        for (size_t i = 0; i < plain.size(); ++i)
            ASSERT_NEAR(bands[band][0][i], plain[i], 1e-9 + std::abs(plain[i]) * 0x1p-24) << band << " " << i;
    }
}

TEST_P(EverySlope, GivesBandsWithAFlatSum) {
    const size_t length = 1 << 14;
    for (size_t limitCount = 0; limitCount <= usualLimits.size(); ++limitCount) {
        limits.assign(usualLimits.begin(), usualLimits.begin() + static_cast<ptrdiff_t>(limitCount));
        Sound sum(length);
        for (const auto& band : Split({MakeImpulse(length)}))
            std::transform(band[0].begin(), band[0].end(), sum.begin(), sum.begin(), std::plus<>());

        // Sound that bypasses the bands gets the same phase as their sum, even if only the bands are
        // oversampled.
        const auto bypass = [&](int32_t oversampling) {
            RIirCrossover crossover;
            crossover.Prepare(0, sampleRate * oversampling, 1);
            crossover.Design(limits, slope);
            Sound bypassed = MakeImpulse(length);
            crossover.ProcessBypassed(0, bypassed.data(), length, oversampling);
            return bypassed;
        };
        const Sound bypassed = bypass(1);
        EXPECT_TRUE(bypass(4) == bypassed);

        for (double frequency = 10; frequency < 23'900; frequency *= 1.1) {
            const auto response = GetResponse(sum, frequency, sampleRate);
            EXPECT_NEAR(ToDecibels(response), 0, 0.001) << limitCount << " limits at " << frequency;
            EXPECT_LT(std::abs(response - GetResponse(bypassed, frequency, sampleRate)), 1e-4);
        }
    }
}

TEST_P(EverySlope, GivesTheSameBitsInBlocksOfAnySizeOnEveryProcessor) {
    const std::vector<Sound> sound{MakeSweep(1'500), MakeImpulse(1'500), MakeSweep(1'500)};
    const auto glide = [time = 0](Limits& moving) mutable {
        for (size_t i = 0; i < moving.size(); ++i)
            moving[i] = usualLimits[i] * std::exp2(std::sin(++time));
    };
    const auto still = Split(sound);
    const auto gliding = Split(sound, 32, glide);
    EXPECT_NE(still, gliding);
    InEveryVariant([&] {
        for (const int32_t blockSize : {1, 7, 1'500}) {
            limits = usualLimits;
            EXPECT_EQ(Split(sound, blockSize), still) << blockSize;
            EXPECT_EQ(Split(sound, blockSize, glide), gliding) << blockSize;
        }
    });
}

TEST_P(EverySlope, StaysNearTheLevelOfTheToneWhileLimitsMove) {
    const Sound sweep = MakeSweep(50'000);
    const auto glide = [time = 0.0](Limits& moving) mutable {
        time += 32 / sampleRate;
        for (size_t i = 0; i < moving.size(); ++i)
            moving[i] = usualLimits[i] * std::exp2(std::sin(2 * std::numbers::pi * 5 * time));
    };
    EXPECT_LT(GetPeak(sweep, glide), slope <= Slope24 ? 1.2 : 3);

    // Limits that jump may make the sum louder, but never by much.
    std::minstd_rand random;
    const auto jump = [&](double& limit) { limit = std::array{20, 200, 2'000, 20'000}[random() / 64 % 4]; };
    for (size_t i = 0; i < usualLimits.size(); ++i) {
        limits = usualLimits;
        EXPECT_LT(GetPeak(sweep, [&](Limits& moving) { jump(moving[i]); }), 5) << "limit " << i;
    }
    EXPECT_LT(GetPeak(sweep, [&](Limits& moving) { std::for_each(moving.begin(), moving.end(), jump); }), 8);
}

// The largest second difference of the sum shows clicks. That of the tone itself stays below 0.003.
TEST(RIirCrossover, DoesNotTickWhenALimitJumps) {
    Sound tone(9'600);
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = static_cast<float>(std::sin(2 * std::numbers::pi * static_cast<double>(i) / 120));
    for (const auto slope : {Slope12, Slope24}) {
        Splitting splitting{slope, {200}};
        const Sound sum = splitting.GetSum(tone, [time = 0](Limits& moving) mutable {
            if (++time % 40 == 0) moving[0] = moving[0] == 200 ? 3'200 : 200;
        });
        for (size_t i = 2'000; i < sum.size(); ++i)
            ASSERT_LT(std::abs(sum[i] - 2 * sum[i - 1] + sum[i - 2]), 0.01)
                << RGetEnumName(slope) << " " << i;
    }
}

INSTANTIATE_TEST_SUITE_P(RIirCrossover, EverySlope, testing::Range(0, 6));

TEST(RIirCrossover, FadesToAnotherNumberOfBandsOrSlope) {
    struct Layout {
        size_t limitCount;
        RCrossoverGeneralizedType slope;
    };
    const Layout layouts[] = {{3, Slope24},  {5, Slope24},  {1, Slope24}, {1, Slope12},
                              {1, Slope120}, {0, Slope120}, {2, Slope48}};
    Outputs outputs(4'800);
    // A change takes 480 frames. The next may come long after it, just after it, or before its end.
    for (const int32_t length : {4'800, 500, 100, 1}) {
        RIirCrossover crossover;
        crossover.Prepare(1, sampleRate);
        float last = 0, largestStep = 0;
        const int64_t allocations = allocationCount;
        for (int32_t time = 0, change = 0; time < 40'000; ++change) {
            const auto& [limitCount, slope] = layouts[static_cast<size_t>(change) % std::size(layouts)];
            crossover.Design({usualLimits.data(), limitCount}, slope);
            std::array<float, 4'800> tone;
            for (int32_t i = 0; i < length; ++i)
                tone[static_cast<size_t>(i)] = static_cast<float>(std::sin(++time * 0.05));
            const float* const input = tone.data();
            crossover.Process(&input, outputs.pointers.data(), length);
            for (size_t i = 0; i < static_cast<size_t>(length); ++i) {
                const float sum = outputs.GetSum(limitCount, i);
                largestStep = std::max(largestStep, std::abs(sum - last));
                last = sum;
            }
        }
        EXPECT_LT(largestStep, 0.06) << length;  // the tone itself has steps of 0.05
        EXPECT_EQ(allocationCount, allocations);
    }
}

// New filters start from silence, so they may overshoot, but what rang in the old ones must not burst out.
TEST(RIirCrossover, DoesNotBurstWhenItsSlopeOrNumberOfBandsChanges) {
    constexpr int32_t length = 4'800, change = 3'000;
    struct Layout {
        size_t limitCount;
        RCrossoverGeneralizedType slope;
    };
    std::vector<Layout> layouts;
    for (const size_t limitCount : {0, 1, 3, 5})
        for (const auto slope : {Slope12, Slope24, Slope72, Slope120})
            layouts.push_back({limitCount, slope});

    Outputs outputs(length);
    for (const double frequency : {100, 1'200}) {  // at a limit, where steep filters ring most
        Sound tone(length);
        for (int32_t i = 0; i < length; ++i)
            tone[static_cast<size_t>(i)] =
                static_cast<float>(std::sin(2 * std::numbers::pi * frequency * i / sampleRate));
        const float *const input = tone.data(), *const rest = &tone[change];
        for (const Layout& before : layouts) {
            for (const Layout& after : layouts) {
                RIirCrossover crossover;
                crossover.Prepare(1, sampleRate, 1);
                Sound bypassed = tone;
                crossover.Design({usualLimits.data(), before.limitCount}, before.slope);
                crossover.Process(&input, outputs.pointers.data(), change);
                crossover.ProcessBypassed(0, bypassed.data(), change, 1);
                crossover.Design({usualLimits.data(), after.limitCount}, after.slope);
                crossover.Process(&rest, outputs.pointers.data(), length - change);
                crossover.ProcessBypassed(0, &bypassed[change], length - change, 1);
                float peak = 0, largestStep = 0;
                for (size_t i = 0; i < length - change; ++i) {
                    largestStep =
                        std::max(largestStep, std::abs(bypassed[change + i] - bypassed[change + i - 1]));
                    peak = std::max({peak, std::abs(outputs.GetSum(after.limitCount, i)),
                                     std::abs(bypassed[change + i])});
                    for (size_t band = 0; band <= after.limitCount; ++band)
                        peak = std::max(peak, std::abs(outputs.bands[band][i]));
                }
                EXPECT_LT(peak, 1.3) << before.limitCount << " to " << after.limitCount << " limits, "
                                     << RGetEnumName(before.slope) << " to " << RGetEnumName(after.slope);
                EXPECT_LT(largestStep, 0.25) << "the bypassed tone has steps of 0.16";
            }
        }
    }
}

// This must hold even if a modulator moves a limit in many steps, while bypassed sound is processed a block
// at a time.
TEST(RIirCrossover, KeepsBypassedSoundInPhaseWithMovingLimits) {
    constexpr int32_t step = 32, length = 32 * step;
    Outputs outputs(length);
    RIirCrossover crossover;
    crossover.Prepare(1, sampleRate, 1);
    for (int32_t block = 0; block < 40; ++block) {
        Sound tone(length);
        for (int32_t i = 0; i < length; ++i)
            tone[static_cast<size_t>(i)] = static_cast<float>(std::sin((block * length + i) * 0.13));
        for (int32_t first = 0; first < length; first += step) {
            const double limit = 1'000 * std::exp2(std::sin((block * length + first) / 8'000.0));
            crossover.Design({&limit, 1}, Slope48);
            const float* const input = &tone[static_cast<size_t>(first)];
            for (size_t band = 0; band < outputs.bands.size(); ++band)
                outputs.channels[band] = &outputs.bands[band][static_cast<size_t>(first)];
            crossover.Process(&input, outputs.pointers.data(), step);
        }
        crossover.ProcessBypassed(0, tone.data(), length, 1);
        for (size_t i = 0; i < tone.size() && block > 0; ++i)
            ASSERT_NEAR(tone[i], outputs.GetSum(1, i), 0.02) << block << " " << i;
    }
}

TEST(RIirCrossover, ChangesItsLayoutInTheMiddleOfABlock) {
    const auto split = [](int32_t blockSize) {
        const Sound sweep = MakeSweep(9'000);
        Outputs outputs(sweep.size());
        RIirCrossover crossover;
        crossover.Prepare(1, 44'100);
        for (const int32_t start : {0, 1'000, 1'200}) {  // the last change waits until the one before is done
            crossover.Design({usualLimits.data(), start == 1'000 ? 5u : 2u}, start == 0 ? Slope24 : Slope48);
            const int32_t end = start == 0 ? 1'000 : start == 1'000 ? 1'200 : 9'000;
            for (int32_t first = start, count; first < end; first += count) {
                count = std::min(blockSize, end - first);
                const float* const input = &sweep[static_cast<size_t>(first)];
                for (size_t band = 0; band < outputs.bands.size(); ++band)
                    outputs.channels[band] = &outputs.bands[band][static_cast<size_t>(first)];
                crossover.Process(&input, outputs.pointers.data(), count);
            }
        }
        return outputs.bands;
    };
    const auto expected = split(9'000);
    for (const int32_t blockSize : {1, 7, 64, 1'000})
        EXPECT_EQ(split(blockSize), expected) << blockSize;
}

TEST(RIirCrossover, StaysFiniteWithInvalidLimits) {
    Splitting splitting{Slope120, {0, NAN, -5, 30'000, 1e300}};
    EXPECT_LT(splitting.GetPeak(MakeSweep(10'000), {}), 3);
}
