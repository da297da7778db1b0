#pragma once

#include <algorithm>
#include <array>
#include <functional>

#include "dsp/spectrum/RFftRealHolder.h"

// The fast convolution of textbooks, for filters of up to 2,049 taps. A hop of sound, padded with the same
// length of silence, is transformed, multiplied by the spectrum of the taps and transformed back. All of this
// happens in the block that completes the hop.
class OverlapAdd {
public:
    static constexpr int hop = 2'048;
    using Frame = std::array<float, 2 * hop>;

    void Process(RFftRealHolder& fft, const Frame& filter, const float* src, float* dst, int count) {
        while (count > 0) {
            const int run = std::min(count, hop - position);
            std::copy_n(src, run, &input[position]);
            std::copy_n(&output[position], run, dst);
            src += run;
            dst += run;
            count -= run;
            position += run;
            if (position == hop) ProcessHop(fft, filter);
        }
    }

private:
    void ProcessHop(RFftRealHolder& fft, const Frame& filter) {
        Frame frame{};
        std::copy(input.begin(), input.end(), frame.begin());
        fft.Forward(frame);
        RMultiplySpectrum(frame, filter);
        fft.InverseWithGain(frame);
        std::transform(tail.begin(), tail.end(), frame.begin(), output.begin(), std::plus<>());
        std::copy_n(&frame[hop], hop, tail.begin());
        position = 0;
    }

    std::array<float, hop> input{}, output{}, tail{};
    int position = 0;
};
