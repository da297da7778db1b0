#pragma once
#include <cstring>

#include "vector/dispatch/Variant.h"

// Rows of pixels of any size in bytes, with masks (one byte per pixel, 0 for "leave it") and single channels.
// No operation needs these yet. They check nothing.
namespace RVEC_VARIANT {

template <size_t pixelBytes>
void FillRow(const uint8_t* pixel, uint8_t* dst, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        std::memcpy(dst + i * pixelBytes, pixel, pixelBytes);
}

template <size_t pixelBytes>
void SetMasked(const uint8_t* pixel, uint8_t* dst, int32_t count, const uint8_t* mask) {
    for (int32_t i = 0; i < count; ++i) {
        if (mask[i]) std::memcpy(dst + i * pixelBytes, pixel, pixelBytes);
    }
}

template <size_t pixelBytes>
void CopyMasked(const uint8_t* src, uint8_t* dst, int32_t count, const uint8_t* mask) {
    for (int32_t i = 0; i < count; ++i) {
        if (mask[i]) std::memcpy(dst + i * pixelBytes, src + i * pixelBytes, pixelBytes);
    }
}

// Between the first channel of 4-byte pixels and a plane of its own.
inline void InsertChannel(const uint8_t* plane, uint8_t* pixels, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        pixels[4 * i] = plane[i];
}
inline void ExtractChannel(const uint8_t* pixels, uint8_t* plane, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        plane[i] = pixels[4 * i];
}

// Copies the first three of four channels; `count` is that of all channels.
template <class Channel>
void CopyThreeChannels(const Channel* src, Channel* dst, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        if (i % 4 != 3) dst[i] = src[i];
    }
}

}  // namespace RVEC_VARIANT
