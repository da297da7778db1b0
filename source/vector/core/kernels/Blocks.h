#pragma once
#include <emmintrin.h>

#include <cstring>

#include "vector/dispatch/Variant.h"

// Functions that copy and fill blocks of memory. A block that is so large that it would push everything else
// out of the cache can be streamed, that is, written to memory without using the cache.
namespace RVEC_VARIANT {

constexpr bool canStream = variant != RVecVariantSse2;

// Streams a block of at least 16 bytes. `group(i)` returns the 16 bytes that belong at dst + i.
template <class Group>
void Stream(uint8_t* dst, int64_t bytes, Group group) {
    const auto at = [&](int64_t i) { return reinterpret_cast<__m128i*>(dst + i); };
    _mm_storeu_si128(at(0), group(0));
    for (int64_t i = 16 - reinterpret_cast<uintptr_t>(dst) % 16; i + 16 <= bytes; i += 16) {
        _mm_stream_si128(at(i), group(i));
    }
    _mm_sfence();
    _mm_storeu_si128(at(bytes - 16), group(bytes - 16));
}

// The blocks may overlap, unless they are streamed.
inline void CopyBlock(const void* src, void* dst, int64_t bytes, bool stream) {
    if (!stream || bytes < 16) {
        std::memmove(dst, src, size_t(bytes));
        return;
    }
    Stream(static_cast<uint8_t*>(dst), bytes, [=](int64_t i) {
        return _mm_loadu_si128(reinterpret_cast<const __m128i*>(static_cast<const uint8_t*>(src) + i));
    });
}

// Repeats a value of 4 or 8 bytes `count` times; dst needs no alignment.
template <class Value>
void FillBlock(Value value, void* dst, int64_t count, bool stream) {
    const auto bytes = static_cast<uint8_t*>(dst);
    if (!stream || count < 4) {
        for (int64_t i = 0; i < count; ++i)
            std::memcpy(bytes + i * sizeof(Value), &value, sizeof(Value));
        return;
    }
    Value pattern[24 / sizeof(Value)];
    for (Value& copy : pattern)
        copy = value;
    Stream(bytes, count * int64_t(sizeof(Value)), [&](int64_t i) {
        return _mm_loadu_si128(
            reinterpret_cast<const __m128i*>(reinterpret_cast<const uint8_t*>(pattern) + i % 8));
    });
}

}  // namespace RVEC_VARIANT
