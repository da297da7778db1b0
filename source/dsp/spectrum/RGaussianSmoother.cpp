#include "dsp/spectrum/RGaussianSmoother.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "values/RRounding.h"

void RGaussianSmoother::Prepare(double maximalWidth, size_t cycleLength) {
    kernel.reserve(2 * static_cast<size_t>(std::ceil(maximalWidth)) + 1);
    kernelSpectrum.reserve(cycleLength);
    fft.Prepare(cycleLength);
}

void RGaussianSmoother::SetWidth(double newWidth) {
    if (newWidth == width) return;
    width = newWidth;
    radius = std::max(0, RNarrow<int32_t>(std::ceil(width)));
    kernelSpectrum.clear();

    kernel.resize(2 * static_cast<size_t>(radius) + 1);
    // exp(-(2 distance / width)^2), without a call of std::exp for each point
    double height = 1;
    double ratio = std::exp(-std::pow(2 / width, 2));  // of a height to the one before
    const double ratioOfRatios = ratio * ratio;
    for (int32_t distance = 0; distance <= radius; ++distance) {
        kernel[radius - distance] = kernel[radius + distance] = static_cast<float>(height);
        height *= ratio;
        ratio *= ratioOfRatios;
    }
    const double sum = std::accumulate(kernel.begin(), kernel.end(), 0.0);
    for (float& weight : kernel)
        weight = static_cast<float>(weight / sum);
}

void RGaussianSmoother::Apply(std::span<float> cycle) {
    if (radius == 0 || cycle.size() < 2) return;
    if (kernelSpectrum.size() != cycle.size()) {
        // The middle of the kernel is at point 0, so its left half wraps around to the end of the cycle.
        kernelSpectrum.assign(cycle.size(), 0.0f);
        for (int32_t i = 0; i < static_cast<int32_t>(kernel.size()); ++i)
            kernelSpectrum[static_cast<size_t>(i - radius) % cycle.size()] += kernel[i];
        fft.Forward(kernelSpectrum);
    }
    fft.Forward(cycle);
    RMultiplySpectrum(cycle, kernelSpectrum);
    fft.InverseWithGain(cycle);
}
