#pragma once

#include <cstdint>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/spectrum/RFftConvolutionFilter.h"

// Runs the processing at a multiple of the host's sample rate, so that the harmonics of distortion don't
// alias. Low-pass filters remove the images after upsampling, and what would alias before downsampling.
class ROversampler {
public:
    // A factor of 1 does nothing. Linear-phase filters delay the sound; others shift its phase near 20 kHz.
    void Prepare(double hostRate, int32_t newFactor, bool hasLinearPhase);

    int32_t GetLatency() const noexcept;  // of both directions together, in frames of the host

    // The filter state of one channel in one direction.
    struct FilterState {
        RFftConvolutionFilter<1024>::Channel shortTaps;
        RFftConvolutionFilter<4096>::Channel longTaps;
        RBiquadCascade<10>::Filters sections;
    };
    // Counts are in frames of the host. Downsample overwrites its source.
    void Upsample(FilterState& up, const float* src, float* dst, int32_t count);
    void Downsample(FilterState& down, float* src, float* dst, int32_t count);

private:
    enum class Filter { ShortTaps, LongTaps, Sections };
    void Process(FilterState& state, float* samples, int32_t count);

    int32_t factor = 1;
    Filter filter = Filter::ShortTaps;
    RFftConvolutionFilter<1024> shortTaps;
    RFftConvolutionFilter<4096> longTaps;  // for rates at which the short ones wouldn't be steep enough
    RBiquadCascade<10> sections;
};
