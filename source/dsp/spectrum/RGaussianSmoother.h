#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "dsp/spectrum/RFftRealHolder.h"

// Smooths one cycle of a waveform: each point becomes the mean of its neighbourhood, which counts less with
// the distance, as in a bell curve. Beyond the end of the cycle it begins again.
//
//     smoother.SetWidth(100);
//     smoother.Apply(cycle);  // a power of two points
class RGaussianSmoother {
public:
    // Makes room for widths up to this one and cycles of so many points. Others allocate.
    void Prepare(double widest, size_t cycleLength);

    // In points: how far the neighbourhood reaches. Widths that round up to the same number of points count
    // as the same. A width of 0, which a new smoother has, changes nothing.
    void SetWidth(double width);

    void Apply(std::span<float> cycle);

private:
    int32_t radius = 0;
    std::vector<float> kernel;          // the weights of the points from -radius to radius
    std::vector<float> kernelSpectrum;  // for the length of the last cycle
    RFftRealHolder fft;
};
