#pragma once

#include <cstddef>
#include <memory>
#include <span>

struct RFftRealContext;

// The Fourier transform of real samples, a power of two of them. Its tables are made when it meets a new
// length and kept for the next block of that length, so the first transform allocates.
//
//     fft.Forward(samples);          // now their spectrum, laid out as vector/fft/RealFft.h says
//     fft.InverseWithGain(samples);  // the samples again
class RFftRealHolder {
public:
    void Forward(std::span<float> samples);
    void InverseWithGain(std::span<float> spectrum);

    float gain = 1;  // of the samples that InverseWithGain gives

private:
    void Prepare(size_t newSize);

    std::shared_ptr<RFftRealContext> context;  // transforms only read it: copies of the holder share it
    size_t size = 0;
};

// Filters a sound: its spectrum becomes the product of the two.
void RMultiplySpectrum(std::span<float> spectrum, std::span<const float> filter);
