#pragma once

#include <cstdint>

// The first step of upsampling by `factor`: inserts zeros between the samples. The samples are amplified by
// `factor`, so that the level is right once a low-pass has spread them over the zeros.
inline void RZeroStuffUpsample(const float* src, int32_t count, float* dst, int32_t factor) noexcept {
    for (int32_t i = 0; i < count; ++i) {
        *dst++ = src[i] * static_cast<float>(factor);
        for (int32_t j = 1; j < factor; ++j)
            *dst++ = 0;
    }
}
