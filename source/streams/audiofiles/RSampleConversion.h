#pragma once

#include <bit>
#include <cstdint>

// Converts integers to samples from -1 to 1. `factor` is 1 divided by the largest integer.
void RConvertAndScaleInt32(float* destination, const int32_t* source, int32_t count, float factor);

// Throws if values with this number of bits can't be read.
void RCheckSourceBits(int32_t bits);

// Reverses the byte order of each value.
void RSwapSampleBytes(void* buffer, int32_t byteCount, int32_t valueSize);

// Replaces infinity and NaN by 0. Damaged files may contain them, and they would spread through every filter.
inline float RFiniteOrZero(float sample) noexcept {
    constexpr uint32_t exponent = 0x7F800000;
    const auto pattern = std::bit_cast<uint32_t>(sample);
    return std::bit_cast<float>((pattern & exponent) == exponent ? 0u : pattern);
}
