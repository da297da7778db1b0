#include "dsp/RGaussianSmoother.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "dsp/RSimd.h"
#include "values/RRounding.h"

void RGaussianSmoother::SetWidth(double width) {
    const int32_t newRadius = RNarrow<int32_t>(std::ceil(width));
    if (newRadius < 1 || newRadius == static_cast<int32_t>(radius)) return;
    radius = static_cast<size_t>(newRadius);
    kernel.resize(2 * radius + 1);
    kernelSpectrum.clear();

    const auto weigh = [&](int32_t distance) { return std::exp(-std::pow(2 * distance / width, 2)); };
    double sum = 0;
    for (int32_t distance = -newRadius; distance <= newRadius; ++distance)
        sum += weigh(distance);
    for (int32_t distance = -newRadius; distance <= newRadius; ++distance)
        kernel[newRadius + distance] = static_cast<float>(weigh(distance) / sum);
}

void RGaussianSmoother::Apply(std::span<float> cycle) {
    // Below this a transform costs more than it saves.
    constexpr size_t smallestFftRadius = 31;
    if (radius >= smallestFftRadius && std::has_single_bit(cycle.size()))
        ApplyByFft(cycle);
    else
        ApplyTapByTap(cycle);
}

void RGaussianSmoother::ApplyByFft(std::span<float> cycle) {
    const size_t length = cycle.size();
    if (kernelSpectrum.size() != length) {
        // The middle of the kernel belongs to point 0, what is before it to the end of the cycle.
        kernelSpectrum.assign(length, 0.0f);
        for (size_t i = 0; i < kernel.size(); ++i)
            kernelSpectrum[(i - radius) & (length - 1)] += kernel[i];
        fft.Forward(kernelSpectrum);
    }
    fft.Forward(cycle);
    RMultiplySpectrum(cycle, kernelSpectrum);
    fft.InverseWithGain(cycle);
}

void RGaussianSmoother::ApplyTapByTap(std::span<float> cycle) {
    const size_t length = cycle.size();
    extended.clear();
    for (size_t i = 0, point = length - radius % length; i < length + 2 * radius; ++i, ++point)
        extended.push_back(cycle[point % length]);
    std::fill(cycle.begin(), cycle.end(), 0.0f);
    for (size_t i = 0; i < kernel.size(); ++i)
        RSimdMulAdd(cycle.data(), extended.data() + i, static_cast<int32_t>(length), kernel[i]);
}
