// Stereo sound in six bands, beside the same filters as one would write them first. The counters are
// nanoseconds per frame.
#include "dsp/RIirCrossover.h"

#include <algorithm>
#include <vector>

#include "Compare.h"
#include "vector/dispatch/RVecDispatch.h"

namespace {

// Times RIirCrossover against a plain bank of biquads with the same split points. DesignBand
// builds one chain of filters for each band, and SixBandsInStereo gives both sides to Compare. Our
// crossover fills all bands of a channel in one call, while the plain side sends each sample
// through each chain. Both write to the same buffers and keep their filter states from call to
// call.
constexpr double sampleRate = 48'000;
constexpr double frequencies[] = {100, 400, 1'200, 4'000, 10'000};
// There has to be a frequency for each point between two bands, so a larger number of bands needs
// more of them above.
constexpr int32_t bandCount = RIirCrossover::MaximalBandCount;

struct PlainBiquad {
    // A transposed direct form II. The feedback coefficients are stored negated, so they are
    // added. z0 is updated first because it needs the previous z1.
    double Tick(double x) {
        const double y = filter.b0 * x + z0;
        z0 = filter.b1 * x + z1 + filter.negA1 * y;
        z1 = filter.b2 * x + filter.negA2 * y;
        return y;
    }

    RAudioFilters::Filter filter;
    double z0 = 0, z1 = 0;
};

// The filters of each band in a row: low-passes at the points above it, a high-pass at its lower edge, and
// all-passes at the points further below.
std::vector<PlainBiquad> DesignBand(int32_t band, int32_t sections) {
    using enum RFilterType;
    std::vector<PlainBiquad> filters;
    for (int32_t point = 0; point < bandCount - 1; ++point) {
        // Band 2, for example, gets an all-pass at point 0, a high-pass at point 1 and low-passes
        // at points 2 to 4.
        const auto type = point >= band ? LowPass : point == band - 1 ? HighPass : AllPass;
        // Low-passes and high-passes run through the Butterworth sections twice, which makes them
        // Linkwitz-Riley filters. Their sum has the phase of a single pass, so an all-pass needs
        // half as many: with two sections, 2 biquads instead of 4.
        for (int32_t i = 0; i < (type == AllPass ? sections : 2 * sections); ++i) {
            filters.emplace_back().filter.Design(type, 0, frequencies[point], sampleRate,
                                                 RButterworthQ(i % sections, sections));
        }
    }
    return filters;
}

void SixBandsInStereo(benchmark::State& run) {
    RVecDispatchInitAuto();
    // The number behind the slope is also the number of sections for DesignBand: 1, 2 or 5.
    const auto slope = static_cast<RCrossoverGeneralizedType>(run.range(0));
    const auto frames = static_cast<int32_t>(run.range(1));
    std::vector<double> input(frames);
    for (int32_t i = 0; i < frames; ++i)
        input[i] = i * 7919 % 1000 / 1000.0 - 0.5;
    std::vector<std::vector<double>> output(bandCount, std::vector<double>(frames));
    double* bands[bandCount];
    std::transform(output.begin(), output.end(), bands, [](auto& band) { return band.data(); });

    RIirCrossover crossover;
    crossover.Design(frequencies, sampleRate, slope);
    std::vector<RIirCrossoverChannel> channels(2);
    std::vector<std::vector<PlainBiquad>> plainBands;
    // A chain for each band and channel, as each needs its own state. Chains 0 to 5 are the first
    // channel, 6 to 11 the second.
    for (int32_t i = 0; i < 2 * bandCount; ++i)
        plainBands.push_back(DesignBand(i % bandCount, static_cast<int32_t>(slope)));

    Compare(
        run, "plain",
        [&] {
            for (RIirCrossoverChannel& channel : channels)
                crossover.Process(channel, input.data(), bands, frames);
        },
        [&] {
            for (size_t i = 0; i < plainBands.size(); ++i) {
                for (int32_t frame = 0; frame < frames; ++frame) {
                    double sample = input[frame];
                    for (PlainBiquad& biquad : plainBands[i])
                        sample = biquad.Tick(sample);
                    // The second channel overwrites the first: chain 8 writes to band 2 again.
                    bands[i % bandCount][frame] = sample;
                }
            }
        },
        frames);
}
BENCHMARK(SixBandsInStereo)->ArgNames({"slope", "frames"})->ArgsProduct({{1, 2, 5}, {64, 256, 1024}});

}  // namespace
