#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <functional>

// Operations that Vectors.h doesn't have, as plain loops that the compiler vectorises for any processor. They
// don't check their arguments, and do nothing if the count is 0. The destination is the first argument here.
// It may be the same array as a source, but must not overlap one in any other way, because the pragma
// promises that to the compiler.

// Combines all samples into one number. Uses several independent partial results (lanes), because with a
// single one every step would have to wait for the one before it.
template <int32_t lanes, class Read, class Join>
auto RSimdReduce(const float* src, int32_t count, Read read, Join join) noexcept {
    using Number = decltype(read(*src));
    Number results[lanes] = {};
    int32_t i = 0;
    for (; i + lanes <= count; i += lanes) {
        for (int32_t lane = 0; lane < lanes; ++lane)
            results[lane] = join(results[lane], read(src[i + lane]));
    }
    Number result = 0;
    for (; i < count; ++i)
        result = join(result, read(src[i]));
    for (const Number lane : results)
        result = join(result, lane);
    return result;
}

inline float RSimdMaxMagnitude(const float* src, int32_t count) noexcept {
    // Without the sign bit, floats have the same order as their bits. NaN counts as the largest.
    const auto read = [](float x) { return std::bit_cast<int32_t>(x) & 0x7fffffff; };
    const auto larger = [](int32_t a, int32_t b) { return std::max(a, b); };
    return std::bit_cast<float>(RSimdReduce<16>(src, count, read, larger));
}

inline float RSimdSum(const float* src, int32_t count) noexcept {
    const auto read = [](float x) { return x; };
    return RSimdReduce<8>(src, count, read, std::plus<float>());
}

inline void RSimdScale(float* dst, const float* src, int32_t count, float gain) noexcept {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i)
        dst[i] = src[i] * gain;
}

// dst += src * gain
inline void RSimdMulAdd(float* dst, const float* src, int32_t count, float gain) noexcept {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i)
        dst[i] += src[i] * gain;
}

inline void RSimdMultiply(float* dst, const float* a, const float* b, int32_t count) noexcept {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i)
        dst[i] = a[i] * b[i];
}

inline void RSimdWeightedSum(float* dst, const float* a, float gainA, const float* b, float gainB,
                             int32_t count) noexcept {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i)
        dst[i] = a[i] * gainA + b[i] * gainB;
}

// Mixes two channels: out1 = m11 in1 + m12 in2, out2 = m21 in1 + m22 in2.
inline void RSimdMix2x2(float* out1, float* out2, const float* in1, const float* in2, int32_t count,
                        float m11, float m12, float m21, float m22) noexcept {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i) {
        const float first = in1[i];
        const float second = in2[i];
        out1[i] = first * m11 + second * m12;
        out2[i] = first * m21 + second * m22;
    }
}

// Multiplies the first sample by `gain`, and increases the gain by `step` for each one after it.
inline void RFloatGainRamp(float* dst, const float* src, int32_t count, float gain, float step) noexcept {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i)
        dst[i] = src[i] * (gain + static_cast<float>(i) * step);
}
