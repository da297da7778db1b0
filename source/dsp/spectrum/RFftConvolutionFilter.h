#pragma once

#include <cstdint>
#include <span>

#include "dsp/spectrum/RFftRealHolder.h"
#include "dsp/spectrum/RPartitionedConvolution.h"

// The memory of a convolution filter for one channel.
template <int32_t Size>
struct RFftConvolutionState {
    // Clears it to silence, its initial state.
    void Reset() { *this = {}; }

    RConvolutionInput<Size / 4> input;
    RConvolutionFrame<Size / 4> output{};  // a ring buffer like that of the input
    int32_t position = 0;                  // of the next sample in both rings
};

// An FIR filter with hundreds of taps, computed by FFT because direct convolution would be slow.
//
//     filter.SetTaps(RDesignWindowedSincLowPass(1000, sampleRate, 1025));
//     filter.Process(channel, input, output, count);  // blocks of any length, in place or not
//
// The output is delayed by half of `Size`, in addition to the delay of the taps. One filter can process all
// channels, one after the other. `Size` is 4,096 or 1,024.
template <int32_t Size>
class RFftConvolutionFilter {
public:
    using Channel = RFftConvolutionState<Size>;
    static constexpr int32_t latency = Size / 2;  // in samples
    static constexpr int32_t maximalTapCount = Size / 2 + 1;

    void SetTaps(std::span<const float> taps);

    void Process(Channel& channel, const float* src, float* dst, int32_t count);

    RFftRealHolder fft;  // fft.gain is the gain of the filter

private:
    static constexpr int32_t hop = Size / 4;

    void FilterLastHop(Channel& channel, int32_t last);

    RConvolutionTaps<hop> spectra;
};
