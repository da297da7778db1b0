#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "dsp/spectrum/RFftRealHolder.h"

// Smooths one cycle of a waveform: each point becomes the weighted mean of its neighbourhood, with the
// weights of a Gaussian curve. At its ends, the cycle wraps around.
//
//     smoother.SetWidth(100);
//     smoother.Apply(cycle);  // a power of two points
class RGaussianSmoother {
public:
    // Allocates for widths up to `maximalWidth` and cycles of `cycleLength` points. Others allocate later.
    void Prepare(double maximalWidth, size_t cycleLength);

    // Sets how far the neighbourhood reaches, in points. A width of 0, the default, changes nothing.
    void SetWidth(double newWidth);

    void Apply(std::span<float> cycle);

private:
    double width = 0;
    int32_t radius = 0;                 // the width, rounded up to whole points
    std::vector<float> kernel;          // the weights of the points from -radius to radius
    std::vector<float> kernelSpectrum;  // for the length of the last cycle
    RFftRealHolder fft;
};
