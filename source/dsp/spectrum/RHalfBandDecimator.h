#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// Halves the sample rate of a sound. What it had above a third of the new rate is damaged or lost.
class RHalfBandDecimator {
public:
    // Gives the number of samples that are left, at the beginning.
    int32_t Process(float* samples, int32_t count) noexcept;
    void Reset() noexcept { *this = {}; }

private:
    // A sinc under a Kaiser window. Every second tap of a half-band filter is 0, the middle one is 1/2; these
    // are the others, from the middle outwards.
    static constexpr std::array taps{0.311414f, -0.089393f, 0.039099f, -0.016444f, 0.005324f};
    static constexpr int32_t middle = 2 * taps.size() - 1;
    static constexpr int32_t length = 2 * middle + 1;
    static constexpr int32_t partLength = 128;

    std::array<float, length + partLength> heard{};
    int32_t heardCount = length - 1;  // of them, the last ones, which the filter still needs
};
