#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "dsp/RFftRealHolder.h"

// What a convolution filter remembers of one channel.
template <int32_t Size>
struct RFftConvolutionState {
    // Silence. The first block of a channel does this by itself, but it allocates.
    void Reset() {
        hop.assign(Size / 2, 0.0f);
        tail.assign(Size / 2, 0.0f);
        position = 0;
    }

    std::vector<float> hop;   // up to `position` new samples, then finished ones that wait to leave
    std::vector<float> tail;  // of the last hop, to be added to the next one
    int32_t position = 0;
};

// A filter with a long impulse response, hundreds of taps, which would be slow to apply one by one. It works
// on hops of half its size: a hop and as much silence behind it are transformed, multiplied by the spectrum
// of the taps and transformed back. The silence has room for the tail that the filter adds to the hop.
//
//     filter.SetTaps(RDesignWindowedSincLowPass(1000, sampleRate, 1025));
//     filter.Process(channel, input, output, count);  // blocks of any length, in place or not
//
// The sound comes out a hop later than the taps say. One filter serves all channels, one after the other.
// There are filters of 4,096 and of 1,024.
template <int32_t Size>
class RFftConvolutionFilter {
public:
    using Channel = RFftConvolutionState<Size>;
    static constexpr int32_t Hop = Size / 2;  // in samples
    static constexpr int32_t MaximalTapCount = Hop + 1;

    void SetTaps(std::span<const float> taps);
    // Lets the sound pass a second filter as well. Two filters in a row have all their taps together, less
    // one.
    void AddTapsInSeries(std::span<const float> taps);

    void Process(Channel& channel, const float* src, float* dst, int32_t count);

    RFftRealHolder fft;  // its gain is the filter's

private:
    void ComputeSpectrum(std::span<const float> taps, std::span<float> result);
    void ProcessHop(Channel& channel);

    std::vector<float> spectrum = std::vector<float>(Size);
};
