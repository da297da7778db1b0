// Splits stereo sound into six bands, compared with the same filters one after the other, each from the
// vector library. The counters are in nanoseconds per frame.
#include "dsp/crossovers/RIirCrossover.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "Compare.h"
#include "platform/RFloatingPointScope.h"
#include "vector/iir/Iir.h"

namespace {

// Times the crossover at several slopes and block sizes, with fixed or moving limits. Its rival,
// FilterAfterFilter, is a cascade that splits one band after the other off the sound, built from
// Filter objects that each own a state of the vector library. SixBandsInStereo runs both on the
// same noise, ours in float and the rival in double. When the limits move, only our crossover is
// designed again.
constexpr double sampleRate = 48'000;
constexpr double usualLimits[] = {100, 400, 1'200, 4'000, 10'000};
constexpr int32_t bandCount = RCrossover::maximalBandCount;

// Filter sections in series, for one channel.
class Filter {
public:
    Filter(RFilterType type, double frequency, int32_t sectionCount, int32_t times) {
        std::vector<double> taps;
        // Goes through the Butterworth series as often as asked. Two sections, two times, take the
        // Q values 0, 1, 0, 1.
        for (int32_t i = 0; i < times * sectionCount; ++i) {
            RAudioFilters::Filter design;
            design.Design(
                {.type = type, .frequency = frequency, .q = RButterworthQ(i % sectionCount, sectionCount)},
                sampleRate);
            // The library wants six coefficients for each section, with a leading 1 in the
            // denominator. The design holds the feedback negated, so the signs are turned back
            // here.
            taps.insert(taps.end(), {design.b0, design.b1, design.b2, 1, -design.negA1, -design.negA2});
        }
        RIirStateDouble* made = nullptr;
        RIirCreateBiquadDouble(&made, taps.data(), times * sectionCount, nullptr);
        // The pointer frees the state with the library's own function. Copies of a Filter share
        // one state and thus the memory of past samples, so each channel needs a Filter built on
        // its own.
        state = {made, RIirFreeDouble};
    }
    void Process(const double* src, double* dst, int32_t count) const {
        RIirFilterDouble(src, dst, count, state.get());
    }

private:
    std::shared_ptr<RIirStateDouble> state;
};

// From the highest limit down, each one splits a band off the rest. All-passes keep the others in phase.
class FilterAfterFilter {
public:
    explicit FilterAfterFilter(RCrossoverGeneralizedType slope) {
        using enum RFilterType;
        const bool isFirstOrder = slope == RCrossoverGeneralizedType::Slope12;
        // The slope for 12 dB/oct arrives as 0 but still needs one section. For 120 dB/oct it is
        // 5, and 5 sections taken twice are 10 biquads of 12 dB/oct each.
        const int32_t sectionCount = std::max(1, static_cast<int32_t>(slope));
        const int32_t times = isFirstOrder ? 1 : 2;
        for (const double frequency : usualLimits) {
            limits.push_back(
                {{LowPass, frequency, sectionCount, times}, {HighPass, frequency, sectionCount, times}, {}});
            // One all-pass for each band that higher limits split off: four for the limit at 100
            // Hz, none for the one at 10 kHz.
            for (size_t above = limits.size(); above < std::size(usualLimits); ++above)
                limits.back().allPasses.emplace_back(isFirstOrder ? AllPass6 : AllPass, frequency,
                                                     sectionCount, 1);
        }
    }

    void Process(const std::vector<double>& input, std::vector<std::vector<double>>& bands) const {
        const auto count = static_cast<int32_t>(input.size());
        // The lowest band doubles as the store for what is still to be split, and holds the right
        // sound once the last limit is done.
        double* const rest = bands[0].data();
        std::copy(input.begin(), input.end(), rest);
        for (size_t limit = limits.size(); limit-- > 0;) {
            // The high-pass has to come first, because the low-pass overwrites the rest in place.
            limits[limit].highPass.Process(rest, bands[limit + 1].data(), count);
            limits[limit].lowPass.Process(rest, rest, count);
            double* above = nullptr;
            for (size_t i = 0; i < limits[limit].allPasses.size(); ++i) {
                // Bands up to limit + 1 come from this limit or are still in the rest. For limit
                // 3, only band 5 is corrected.
                above = bands[limit + 2 + i].data();
                limits[limit].allPasses[i].Process(above, above, count);
            }
        }
    }

private:
    struct Limit {
        Filter lowPass, highPass;
        std::vector<Filter> allPasses;
    };
    std::vector<Limit> limits;
};

void SixBandsInStereo(benchmark::State& run) {
    const RFloatingPointScope ownSettings;
    const int32_t decibels = static_cast<int32_t>(run.range(0));
    // An integer division: 12 gives 0, 24 gives 1, 48 gives 2 and 120 gives 5.
    const auto slope = static_cast<RCrossoverGeneralizedType>(decibels / 24);
    const auto frames = static_cast<int32_t>(run.range(1));
    const bool isMoving = run.range(2) != 0;

    std::vector<float> input(frames);
    for (int32_t i = 0; i < frames; ++i)
        input[i] = static_cast<float>(i * 7919 % 1000) / 1000 - 0.5f;
    const float* const inputs[] = {input.data(), input.data()};
    std::vector<float> sounds[bandCount][2];
    float* channels[bandCount][2];
    float* const* bands[bandCount];
    for (int32_t band = 0; band < bandCount; ++band) {
        for (int32_t side = 0; side < 2; ++side) {
            sounds[band][side].resize(frames);
            channels[band][side] = sounds[band][side].data();
        }
        bands[band] = channels[band];
    }
    RIirCrossover crossover;
    crossover.Prepare(2, sampleRate);
    std::vector<double> limits(std::begin(usualLimits), std::end(usualLimits));
    crossover.Design(limits, slope);

    // Built separately, so that the channels don't share filter states.
    const FilterAfterFilter left(slope), right(slope);
    const std::vector<double> plainInput(input.begin(), input.end());
    std::vector<std::vector<double>> plainBands(bandCount, plainInput);

    Compare(
        run, "filter after filter",
        [&] {
            if (isMoving) {
                // Each call raises the limits by 1 %, and one that has reached 15 kHz restarts at
                // 50 Hz. The highest gets there after 41 calls and then lies below the others, so
                // the design also meets limits out of order.
                for (double& limit : limits)
                    limit = limit < 15'000 ? limit * 1.01 : 50;
                crossover.Design(limits, slope);
            }
            crossover.Process(inputs, bands, frames);
        },
        [&] {
            left.Process(plainInput, plainBands);
            right.Process(plainInput, plainBands);
        },
        frames);
}
// Limits move only in the short blocks. There is one design per block, so its cost is spread over
// 32 frames.
BENCHMARK(SixBandsInStereo)
    ->ArgNames({"dB/oct", "frames", "moving"})
    ->ArgsProduct({{12, 24, 48, 120}, {256}, {0}})
    ->ArgsProduct({{12, 24, 48, 120}, {32}, {0, 1}});

}  // namespace
