// Stereo sound in six bands, beside the filters as one would write them first: tap by tap. The counters are
// nanoseconds per frame.
#include "dsp/RLinearPhaseCrossover.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <vector>

#include "dsp/RWindowedSinc.h"
#include "vector/core/Vectors.h"
#include "vector/dispatch/RVecDispatch.h"

namespace {

constexpr double sampleRate = 48'000;
constexpr double frequencies[] = {100, 400, 1'200, 4'000, 10'000};
constexpr int32_t bandCount = RLinearPhaseCrossover::MaximalBandCount;
constexpr int32_t channelCount = 2;

template <class Work>
double Nanoseconds(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count();
}

void SixLinearPhaseBandsInStereo(benchmark::State& run) {
    RVecDispatchInitAuto();
    constexpr int32_t frames = 4 * 2'048;  // whole hops: a hop is computed all at once
    const std::vector<float> taps = RDesignWindowedSincLowPass(1'000, sampleRate, 1'025);
    const auto tapCount = static_cast<int32_t>(taps.size());
    std::vector<float> input(frames + taps.size());
    for (size_t i = 0; i < input.size(); ++i)
        input[i] = static_cast<float>(i * 7919 % 1000) / 1000 - 0.5f;
    std::vector<float> band(frames);

    RLinearPhaseCrossover crossover;
    crossover.Design(frequencies, sampleRate, false);
    std::vector<RLinearPhaseCrossoverChannel> channels(channelCount);

    // Both take turns, and the fastest turn of each counts: the others were disturbed.
    double ours = 1e12, plain = 1e12;
    for (auto _ : run) {
        ours = std::min(ours, Nanoseconds([&] {
                            for (RLinearPhaseCrossoverChannel& channel : channels) {
                                for (int32_t i = 0; i < bandCount; ++i)
                                    crossover.ProcessBand(channel, i, input.data(), band.data(), frames);
                            }
                        }));
        plain = std::min(plain, Nanoseconds([&] {
                             for (int32_t i = 0; i < channelCount * bandCount; ++i) {
                                 for (int32_t frame = 0; frame < frames; ++frame)
                                     RVecDotProductFloat(&input[frame], taps.data(), tapCount, &band[frame]);
                             }
                         }));
        benchmark::ClobberMemory();
    }
    run.counters["ours ns"] = ours / frames;
    run.counters["plain ns"] = plain / frames;
    run.counters["ratio"] = ours / plain;
}
BENCHMARK(SixLinearPhaseBandsInStereo);

}  // namespace
