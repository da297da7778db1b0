#pragma once

#include <cstddef>
#include <memory>
#include <span>

struct RFftRealContext;

// The Fourier transform of real samples, whose number is a power of two. It keeps the tables for the last
// length, which all instances of that length share.
//
//     fft.Forward(samples);          // now the spectrum; vector/fft/RealFft.h describes its layout
//     fft.InverseWithGain(samples);  // the samples again
class RFftRealHolder {
public:
    // Creates the tables for this number of samples. Transforms also do that if the length has changed, but
    // they allocate then.
    void Prepare(size_t newSize);

    void Forward(std::span<float> samples);
    void InverseWithGain(std::span<float> spectrum);

    float gain = 1;  // applied to the samples by InverseWithGain

private:
    std::shared_ptr<RFftRealContext> context;
    size_t size = 0;
};

// Filters a sound: multiplies its spectrum by that of the filter.
void RMultiplySpectrum(std::span<float> spectrum, std::span<const float> filter);

// Computes the spectrum of the sum of two sounds, each with its own filter.
void RAddFilteredSpectra(std::span<const float> spectrum1, std::span<const float> filter1,
                         std::span<const float> spectrum2, std::span<const float> filter2,
                         std::span<float> result);
