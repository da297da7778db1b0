#pragma once
#include <immintrin.h>

#include "vector/dispatch/Variant.h"

namespace RVEC_VARIANT {

// Four neighbouring values in vector registers. Each of them is rounded as if it were computed alone.
template <class T>
struct Four;

template <>
struct Four<float> {
    __m128 all;

    Four() = default;
    explicit Four(__m128 values) : all(values) {}
    explicit Four(float x) : all(_mm_set1_ps(x)) {}
    explicit Four(const float* from) : all(_mm_loadu_ps(from)) {}
    void Store(float* to) const { _mm_storeu_ps(to, all); }
    float operator[](int32_t lane) const { return all[lane]; }

    friend Four operator+(Four a, Four b) { return Four(_mm_add_ps(a.all, b.all)); }
    friend Four operator*(Four a, Four b) { return Four(_mm_mul_ps(a.all, b.all)); }

    // Return the four values that start one or two places before `next`, which directly follows `previous`.
    static Four OneBefore(Four previous, Four next) {
        const __m128 seam = _mm_shuffle_ps(previous.all, next.all, _MM_SHUFFLE(0, 0, 3, 3));
        return Four(_mm_shuffle_ps(seam, next.all, _MM_SHUFFLE(2, 1, 2, 0)));
    }
    static Four TwoBefore(Four previous, Four next) {
        return Four(_mm_shuffle_ps(previous.all, next.all, _MM_SHUFFLE(1, 0, 3, 2)));
    }
};

template <>
struct Four<double> {
    __m128d low, high;

    Four() = default;
    Four(__m128d first, __m128d second) : low(first), high(second) {}
    explicit Four(double x) : low(_mm_set1_pd(x)), high(low) {}
    explicit Four(const double* from) : low(_mm_loadu_pd(from)), high(_mm_loadu_pd(from + 2)) {}
    explicit Four(const float* from) {
        const __m128 floats = _mm_loadu_ps(from);
        low = _mm_cvtps_pd(floats);
        high = _mm_cvtps_pd(_mm_movehl_ps(floats, floats));
    }
    void Store(double* to) const {
        _mm_storeu_pd(to, low);
        _mm_storeu_pd(to + 2, high);
    }
    void Store(float* to) const { _mm_storeu_ps(to, _mm_movelh_ps(_mm_cvtpd_ps(low), _mm_cvtpd_ps(high))); }
    double operator[](int32_t lane) const { return lane < 2 ? low[lane] : high[lane - 2]; }

    friend Four operator+(Four a, Four b) { return {_mm_add_pd(a.low, b.low), _mm_add_pd(a.high, b.high)}; }
    friend Four operator*(Four a, Four b) { return {_mm_mul_pd(a.low, b.low), _mm_mul_pd(a.high, b.high)}; }

    static Four OneBefore(Four previous, Four next) {
        return {_mm_shuffle_pd(previous.high, next.low, 1), _mm_shuffle_pd(next.low, next.high, 1)};
    }
    static Four TwoBefore(Four previous, Four next) { return {previous.high, next.low}; }
};

}  // namespace RVEC_VARIANT
