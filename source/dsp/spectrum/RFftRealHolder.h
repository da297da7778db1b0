#pragma once

#include <cstddef>
#include <memory>
#include <span>

struct RFftRealContext;

// The Fourier transform of real samples, a power of two of them. The tables of the last length are kept, and
// shared with all who have that length.
//
//     fft.Forward(samples);          // now their spectrum, laid out as vector/fft/RealFft.h says
//     fft.InverseWithGain(samples);  // the samples again
class RFftRealHolder {
public:
    // Makes the tables for this many samples. A transform does that by itself when it meets another length,
    // but it allocates.
    void Prepare(size_t newSize);

    void Forward(std::span<float> samples);
    void InverseWithGain(std::span<float> spectrum);

    float gain = 1;  // of the samples that InverseWithGain gives

private:
    std::shared_ptr<RFftRealContext> context;
    size_t size = 0;
};

// Filters a sound: its spectrum becomes the product of the two.
void RMultiplySpectrum(std::span<float> spectrum, std::span<const float> filter);

// The sum of two sounds, each with a filter of its own.
void RAddFilteredSpectra(std::span<const float> spectrum1, std::span<const float> filter1,
                         std::span<const float> spectrum2, std::span<const float> filter2,
                         std::span<float> result);
