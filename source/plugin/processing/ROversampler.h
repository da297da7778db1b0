#pragma once

#include <cstdint>
#include <vector>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/spectrum/RFftConvolutionFilter.h"

// Lets the processing run at a multiple of the host's sample rate, where distortion has room for its
// overtones. On the way up a low-pass removes the images of the sound, and on the way down what would fold
// back into it.
class ROversampler {
public:
    // With a factor of 1 it does nothing. Filters with linear phase delay the sound; the others turn its
    // phase near 20 kHz.
    void Prepare(double hostRate, int32_t newFactor, bool hasLinearPhase);

    int32_t GetLatency() const noexcept;  // there and back, in frames of the host

    // One channel on one of the two ways.
    struct Way {
        RFftConvolutionFilter<1024>::Channel shortTaps;
        RFftConvolutionFilter<4096>::Channel longTaps;
        RBiquadCascade<10>::Filters sections;
    };
    // Counts are in frames of the host. Down, the samples of the processing are used up.
    void Upsample(Way& up, const float* src, float* dst, int32_t count);
    void Downsample(Way& down, float* src, float* dst, int32_t count);

private:
    enum class Filter { ShortTaps, LongTaps, Sections };
    void Process(Way& way, float* samples, int32_t count);

    int32_t factor = 1;
    Filter filter = Filter::ShortTaps;
    RFftConvolutionFilter<1024> shortTaps;
    RFftConvolutionFilter<4096> longTaps;  // where the short ones would be too flat
    RBiquadCascade<10> sections;
};
