#pragma once

#include <cstdint>
#include <span>

#include "dsp/spectrum/RFftRealHolder.h"
#include "dsp/spectrum/RPartitionedConvolution.h"

// What a convolution filter remembers of one channel.
template <int32_t Size>
struct RFftConvolutionState {
    // Silence, which is also what it begins with.
    void Reset() { *this = {}; }

    RConvolutionInput<Size / 4> input;
    RConvolutionFrame<Size / 4> output{};  // a ring like that of the input
    int32_t place = 0;                     // of the next sample, in both rings
};

// A filter with a long impulse response, hundreds of taps, which would be slow to apply one by one.
//
//     filter.SetTaps(RDesignWindowedSincLowPass(1000, sampleRate, 1025));
//     filter.Process(channel, input, output, count);  // blocks of any length, in place or not
//
// The sound comes out half of `Size` later than the taps say. One filter serves all channels, one after the
// other. There are filters of 4,096 and of 1,024.
template <int32_t Size>
class RFftConvolutionFilter {
public:
    using Channel = RFftConvolutionState<Size>;
    static constexpr int32_t latency = Size / 2;  // in samples
    static constexpr int32_t maximalTapCount = Size / 2 + 1;

    void SetTaps(std::span<const float> taps);

    void Process(Channel& channel, const float* src, float* dst, int32_t count);

    RFftRealHolder fft;  // its gain is the filter's

private:
    static constexpr int32_t hop = Size / 4;

    void FilterLastHop(Channel& channel, int32_t last);

    RConvolutionTaps<hop> spectra;
};
