#include "dsp/RLinearPhaseCrossover.h"

#include <algorithm>
#include <functional>

#include "dsp/RWindowedSinc.h"

namespace {

constexpr size_t tapCount = 1025;
using Taps = std::array<float, tapCount>;

// The whole sound, as late as a low-pass lets it through.
constexpr Taps everything = [] {
    Taps taps{};
    taps[tapCount / 2] = 1;
    return taps;
}();

}  // namespace

RLinearPhaseCrossover::RLinearPhaseCrossover() {
    window.values.reserve(tapCount);
    RFftRealHolder fft;
    fft.Prepare(4096);
    for (auto& band : bands)
        band.fft = fft;
}

void RLinearPhaseCrossover::Design(std::span<const double> frequencies, double sampleRate, bool constantQ) {
    const size_t last = std::min(frequencies.size(), bands.size() - 1);
    Settings settings{.frequencyCount = last, .sampleRate = sampleRate, .constantQ = constantQ};
    std::copy_n(frequencies.begin(), last, settings.frequencies.begin());
    if (designed == settings) return;
    designed = settings;

    // Each band is what a low-pass at its upper edge leaves, less what one at its lower edge would leave.
    // The outer bands go all the way.
    Taps aboveLowerEdge = everything;
    for (size_t band = 0; band <= last; ++band) {
        Taps belowUpperEdge = everything;
        if (band < last) {
            const double edge = frequencies[band];
            RDesignWindowedSincLowPass(belowUpperEdge, window, edge, sampleRate, constantQ ? edge : -1);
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
