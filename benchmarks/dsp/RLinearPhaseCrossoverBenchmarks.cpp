// Stereo sound in six bands, beside the filters as one would write them first: tap by tap. The counters are
// nanoseconds per frame.
#include "dsp/RLinearPhaseCrossover.h"

#include <algorithm>
#include <vector>

#include "Compare.h"
#include "dsp/RWindowedSinc.h"
#include "vector/core/Vectors.h"
#include "vector/dispatch/RVecDispatch.h"

namespace {

// Times the linear-phase crossover against direct convolution, with a dot product for each output
// sample. Both sides go through all bands of two channels, read the same input and overwrite a
// single band buffer, since only the time matters. Our side keeps a state for each channel, while
// the plain side needs none.
constexpr double sampleRate = 48'000;
constexpr double frequencies[] = {100, 400, 1'200, 4'000, 10'000};
constexpr int32_t bandCount = RLinearPhaseCrossover::MaximalBandCount;
constexpr int32_t channelCount = 2;

void SixLinearPhaseBandsInStereo(benchmark::State& run) {
    RVecDispatchInitAuto();
    constexpr int32_t frames = 4 * 2'048;  // whole hops: a hop is computed all at once
    // One low-pass serves for all bands of the plain side, because its time depends on the number
    // of taps and not on their values.
    const std::vector<float> taps = RDesignWindowedSincLowPass(1'000, sampleRate, 1'025);
    const auto tapCount = static_cast<int32_t>(taps.size());
    // Each dot product reads as many samples as there are taps, from its frame onwards, so the
    // last frames reach beyond the block.
    std::vector<float> input(frames + taps.size());
    for (size_t i = 0; i < input.size(); ++i)
        input[i] = static_cast<float>(i * 7919 % 1000) / 1000 - 0.5f;
    std::vector<float> band(frames);

    RLinearPhaseCrossover crossover;
    crossover.Design(frequencies, sampleRate, false);
    std::vector<RLinearPhaseCrossoverChannel> channels(channelCount);

    Compare(
        run, "plain",
        [&] {
            for (RLinearPhaseCrossoverChannel& channel : channels) {
                for (int32_t i = 0; i < bandCount; ++i)
                    crossover.ProcessBand(channel, i, input.data(), band.data(), frames);
            }
        },
        [&] {
            for (int32_t i = 0; i < channelCount * bandCount; ++i) {
                // With 1'025 taps, 12 dot products make 12'300 multiplications per frame.
                for (int32_t frame = 0; frame < frames; ++frame)
                    RVecDotProductFloat(&input[frame], taps.data(), tapCount, &band[frame]);
            }
        },
        frames);
}
BENCHMARK(SixLinearPhaseBandsInStereo);

}  // namespace
