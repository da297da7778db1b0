#pragma once
#include <bit>

#include "vector/core/kernels/OtherElements.h"

// Conversions between more types than in Conversions.h, including half-precision floats, and magnitudes of
// other types of complex numbers. No public operation uses them yet. They don't check their arguments.
namespace RVEC_VARIANT {

// Converts numbers and multiplies them by the factor.
template <class From, class To>
void Widen(const From* src, To* dst, int32_t len, To factor = 1) {
    for (int32_t i = 0; i < len; ++i)
        dst[i] = To(src[i]) * factor;
}

enum class Rounding : int32_t { TowardZero, ToNearest };

// Converts numbers, multiplied by 2^-scaleFactor, to integers. Numbers out of range become the lowest or
// highest integer, and NaN becomes 0. The rounding mode of the thread has no effect and is not changed.
template <class From, class Integer>
void ToIntegers(const From* src, Integer* dst, int32_t len, Rounding rounding, int32_t scaleFactor) {
    const float factor = std::ldexp(1.0f, -scaleFactor);
    for (int32_t i = 0; i < len; ++i) {
        const From scaled = src[i] * factor;
        dst[i] = Nearest<Integer>(rounding == Rounding::ToNearest ? scaled : std::trunc(scaled));
    }
}

// A half-precision float has 5 bits of exponent and 10 bits of fraction. Moved to the position that they have
// in a float, they give a number that is too small by a factor of 2^112.
inline float HalfToFloat(uint16_t half) {
    const uint32_t infinite = (half & 0x7C00) == 0x7C00 ? 0x7F800000 : 0;
    const float magnitude = std::bit_cast<float>(uint32_t(half & 0x7FFF) << 13 | infinite) * 0x1p112f;
    return half & 0x8000 ? -magnitude : magnitude;
}

inline uint16_t FloatToHalf(float x, Rounding rounding) {
    const bool nearest = rounding == Rounding::ToNearest;
    const uint16_t sign = std::signbit(x) ? 0x8000 : 0;
    if (std::isnan(x))
        return sign | (nearest ? 0x7FFF : uint16_t(0x7C00 | (std::bit_cast<uint32_t>(x) >> 13 & 0x3FF)));
    if (std::isinf(x)) return sign | 0x7C00;
    const float magnitude = std::fabs(x), largest = nearest ? 65536.0f : 65535.996f;
    uint32_t bits = std::bit_cast<uint32_t>((magnitude < largest ? magnitude : largest) * 0x1p-112f);
    if (nearest) bits += 0xFFF + (bits >> 13 & 1);
    return sign | uint16_t(bits >> 13);
}

inline void HalvesToFloats(const uint16_t* src, float* dst, int32_t len) {
    for (int32_t i = 0; i < len; ++i)
        dst[i] = HalfToFloat(src[i]);
}

template <class Number>  // float or int16_t
void ToHalves(const Number* src, uint16_t* dst, int32_t len, Rounding rounding) {
    for (int32_t i = 0; i < len; ++i)
        dst[i] = FloatToHalf(src[i], rounding);
}

// Rounds with the mode of the thread, or toward zero.
inline void HalvesToInt16(const uint16_t* src, int16_t* dst, int32_t len, Rounding rounding,
                          int32_t scaleFactor) {
    for (int32_t i = 0; i < len; ++i) {
        const float scaled = std::ldexp(HalfToFloat(src[i]), -scaleFactor);
        dst[i] =
            Nearest<int16_t>(rounding == Rounding::ToNearest ? std::nearbyint(scaled) : std::trunc(scaled));
    }
}

// Calculates magnitudes, multiplied by 2^-scaleFactor. `step` is the distance between two parts in elements:
// 1 in separate vectors, 2 in complex numbers. Floats are calculated in float, all other types in double.
template <int32_t step, class Part, class Result>
void Magnitudes(const Part* re, const Part* im, Result* dst, int32_t len, int32_t scaleFactor = 0) {
    using Number = std::conditional_t<std::is_same_v<Part, float>, float, double>;
    const Number factor = std::ldexp(Number(1), -scaleFactor);
    for (int32_t i = 0; i < len; ++i) {
        const Number x = re[i * step], y = im[i * step];
        const Number magnitude = std::sqrt(x * x + y * y) * factor;
        if constexpr (std::is_integral_v<Result>) {
            dst[i] = Nearest<Result>(magnitude);
        } else {
            dst[i] = Result(magnitude);
        }
    }
}

}  // namespace RVEC_VARIANT
