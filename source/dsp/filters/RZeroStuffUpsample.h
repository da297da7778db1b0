#pragma once

#include <cstdint>

// The first step to a sample rate that is `factor` times as high: makes room between the samples. The louder
// samples make up for the silence once a low-pass has spread them over it.
inline void RZeroStuffUpsample(const float* src, int32_t count, float* dst, int32_t factor) noexcept {
    for (int32_t i = 0; i < count; ++i) {
        *dst++ = src[i] * static_cast<float>(factor);
        for (int32_t j = 1; j < factor; ++j)
            *dst++ = 0;
    }
}
