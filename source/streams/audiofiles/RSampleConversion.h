#pragma once

#include <bit>
#include <cstdint>

// Gives integers the range of audio: `factor` is 1 divided by the largest of them.
void RConvertAndScaleInt32(float* destination, const int32_t* source, int32_t count, float factor);

// Throws unless values of this size can be read.
void RCheckSourceBits(int32_t bits, bool isFloat);

// Turns the byte order of whole values.
void RSwapSampleBytes(void* buffer, int32_t byteCount, int32_t valueSize);

// A damaged file may hold samples that are no numbers: they become 0, before they spread through a filter.
inline float RFiniteOrZero(float sample) noexcept {
    constexpr uint32_t exponent = 0x7F800000;
    const auto pattern = std::bit_cast<uint32_t>(sample);
    return std::bit_cast<float>((pattern & exponent) == exponent ? 0u : pattern);
}
