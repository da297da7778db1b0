#pragma once

#include <cstdint>

// Reads sound at points between its samples, and at another playback rate.
struct RInterpolation {
    static constexpr int32_t sampleCount = 16;  // samples for each point, which is between the middle ones
    static constexpr int32_t phaseCount = 512;  // positions from one sample to the next

    // Call this before sound is processed. The first call computes a table.
    static void Prepare();

    // Positions and steps are fixed-point numbers with this many fractional bits.
    static constexpr int32_t fractionBits = 32;
    static constexpr double one = int64_t{1} << fractionBits;
    // Reads two channels, which share the weights. Position 0 is the eighth sample (index 7).
    static void Read(const float* left, const float* right, uint64_t position, uint64_t step, float* leftDst,
                     float* rightDst, int32_t count) noexcept;
};
