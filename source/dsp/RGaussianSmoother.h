#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "dsp/RFftRealHolder.h"

// Smooths one cycle of a waveform: each point becomes the mean of its neighbourhood, which counts less with
// the distance, as in a bell curve. Beyond the end of the cycle it begins again.
//
//     smoother.SetWidth(100);
//     smoother.Apply(cycle);
class RGaussianSmoother {
public:
    // In points: at this distance from a point nothing counts any more, and at half of it hardly anything.
    // Widths that round up to the same number of points count as the same.
    void SetWidth(double width);

    void Apply(std::span<float> cycle);

private:
    void ApplyByFft(std::span<float> cycle);
    void ApplyTapByTap(std::span<float> cycle);

    size_t radius = 0;
    std::vector<float> kernel{1.0f};    // the weights from `radius` points before to `radius` points behind
    std::vector<float> kernelSpectrum;  // for the length of the last cycle
    std::vector<float> extended;        // the cycle with the ends that it meets
    RFftRealHolder fft;
};
