#pragma once

#include <array>
#include <cstdint>

// Halves the sample rate of a sound. Frequencies above a third of the new rate are distorted or lost.
class RHalfBandDecimator {
public:
    // Works in place. Returns the number of samples that are left, at the start of `samples`.
    int32_t Process(float* samples, int32_t count) noexcept;
    void Reset() noexcept { *this = {}; }

private:
    // The taps of a sinc with a Kaiser window. In a half-band filter, every second tap is 0 and the middle
    // one is 1/2. These are the others, from the middle outwards.
    static constexpr std::array taps{0.311414f, -0.089393f, 0.039099f, -0.016444f, 0.005324f};
    static constexpr int32_t middle = 2 * taps.size() - 1;
    static constexpr int32_t length = 2 * middle + 1;
    static constexpr int32_t partLength = 128;

    std::array<float, length + partLength> buffer{};
    int32_t bufferedCount = length - 1;  // number of samples in `buffer` that the filter still needs
};
