#include "dsp/RLinearPhaseCrossover.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "dsp/RWindowedSinc.h"

namespace {

constexpr size_t tapCount = 1025;
using Taps = std::vector<float>;

// The whole sound, as late as a low-pass lets it through.
Taps MakeDelay() {
    Taps taps(tapCount);
    taps[tapCount / 2] = 1;
    return taps;
}

}  // namespace

void RLinearPhaseCrossover::Design(std::span<const double> frequencies, double sampleRate, bool constantQ) {
    // Each band is what a low-pass at its upper edge leaves, less what one at its lower edge would leave.
    // The outer bands go all the way.
    const Taps everything = MakeDelay();
    Taps aboveLowerEdge = everything;
    const size_t last = std::min(frequencies.size(), bands.size() - 1);
    for (size_t band = 0; band <= last; ++band) {
        Taps belowUpperEdge = everything;
        if (band < last) {
            const double edge = frequencies[band];
            belowUpperEdge = RDesignWindowedSincLowPass(edge, sampleRate, tapCount, constantQ ? edge : -1);
        }
        bands[band].SetTaps(belowUpperEdge);
        bands[band].AddTapsInSeries(aboveLowerEdge);
        std::transform(everything.begin(), everything.end(), belowUpperEdge.begin(), aboveLowerEdge.begin(),
                       std::minus<>());
    }
}

void RLinearPhaseCrossover::ProcessBand(RLinearPhaseCrossoverChannel& channel, int32_t band, const float* src,
                                        float* dst, int32_t count) {
    static_assert(Latency == RFftConvolutionFilter<4096>::Hop + 2 * (tapCount / 2));
    bands[band].Process(channel.bands[band], src, dst, count);
}

void RLinearPhaseCrossoverChannel::Reset() {
    for (auto& band : bands)
        band.Reset();
}
