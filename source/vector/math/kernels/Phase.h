#pragma once
#include <cfloat>
#include <cmath>

#include "vector/dispatch/Variant.h"

namespace RVEC_VARIANT {

constexpr float pi = 3.14159274f;

// Returns the phase of a complex number, but not for (0, 0) or infinite and NaN parts. The smaller part
// divided by the larger one is the tangent of an angle below 45 degrees. A rational function calculates that
// angle with an error below 2e-9.
inline float PhaseOf(float re, float im) {
    const float x = std::fabs(re), y = std::fabs(im);
    const float tangent = (x < y ? x : y) / (x < y ? y : x);
    const float t = tangent * tangent;
    const float numerator = ((0.00856118929f * t + 0.280504555f) * t + 1.12023401f) * t + 1;
    const float denominator = ((0.0490175895f * t + 0.565030992f) * t + 1.45356715f) * t + 1;
    const float angle = tangent * numerator / denominator;
    const float upper = x < y ? pi / 2 - angle : angle;
    return std::copysign(re < 0 ? pi - upper : upper, im);
}

inline bool IsSpecial(float re, float im) {
    return !(std::fabs(re) <= FLT_MAX && std::fabs(im) <= FLT_MAX) || (re == 0 && im == 0);
}

inline float SpecialPhaseOf(float re, float im) {
    if (std::isnan(re)) return std::fabs(re);
    if (std::isnan(im)) return std::fabs(im);
    if (std::isinf(re) && std::isinf(im)) return std::copysign(re > 0 ? pi / 4 : pi / 4 * 3, im);
    if (std::isinf(im)) return std::copysign(pi / 2, im);
    return re < 0 ? std::copysign(pi, im) : 0;
}

// `step` is the distance between two parts in elements: 1 in separate vectors, 2 in complex numbers. Must not
// be inlined: the compiler would move calculations across a change of the status register.
template <int32_t step>
[[gnu::noinline]] void Phases(const float* re, const float* im, float* dst, int32_t len) {
    int32_t special = 0;
    for (int32_t i = 0; i < len; ++i) {
        special |= IsSpecial(re[i * step], im[i * step]) ? 1 : 0;
        dst[i] = PhaseOf(re[i * step], im[i * step]);
    }
    if (special == 0) return;
    for (int32_t i = 0; i < len; ++i) {
        if (IsSpecial(re[i * step], im[i * step])) dst[i] = SpecialPhaseOf(re[i * step], im[i * step]);
    }
}

}  // namespace RVEC_VARIANT
