#pragma once
#include <cstring>

#include "vector/dispatch/Variant.h"

// Operations on rows of pixels with any number of bytes, on masks (one byte per pixel; 0 leaves the pixel
// unchanged) and on single channels. No public operation uses them yet. They don't check their arguments.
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

// Copy between the first channel of 4-byte pixels and a separate plane.
inline void InsertChannel(const uint8_t* plane, uint8_t* pixels, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        pixels[4 * i] = plane[i];
}
inline void ExtractChannel(const uint8_t* pixels, uint8_t* plane, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        plane[i] = pixels[4 * i];
}

// Copies the first three of every four channels. `count` is the number of values in all channels.
template <class Channel>
void CopyThreeChannels(const Channel* src, Channel* dst, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        if (i % 4 != 3) dst[i] = src[i];
    }
}

}  // namespace RVEC_VARIANT
