#include <immintrin.h>

#include <cmath>

#include "vector/math/kernels/Phase.h"

// The baseline variant calculates in double and rounds once. The others calculate in float, so a magnitude
// becomes infinite or 0 if the squares exceed the range of floats.
namespace RVEC_VARIANT {

RVecStatus RVecMagnitudeComplex(const RVecComplex* src, float* dst, int32_t len) {
    if (inDouble) {
        return Each(len, {src, dst}, [=](int32_t i) {
            const double re = src[i].re, im = src[i].im;
            dst[i] = float(std::sqrt(re * re + im * im));
        });
    }
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    int32_t i = 0;
#ifdef __AVX__
    // Written by hand, because the compiler would separate the real from the imaginary parts before it
    // squares them, which is slower.
    for (; i + 8 <= len; i += 8) {
        __m256 first = _mm256_loadu_ps(&src[i].re), second = _mm256_loadu_ps(&src[i + 4].re);
        first *= first;
        second *= second;
        const __m256 sums = _mm256_hadd_ps(_mm256_permute2f128_ps(first, second, 0x20),
                                           _mm256_permute2f128_ps(first, second, 0x31));
        _mm256_storeu_ps(dst + i, _mm256_sqrt_ps(sums));
    }
#endif
    for (; i < len; ++i)
        dst[i] = std::sqrt(src[i].re * src[i].re + src[i].im * src[i].im);
    return RVecStatusOk;
}

RVecStatus RVecPhaseComplex(const RVecComplex* src, float* dst, int32_t len) {
    if (inDouble) {
        return Each(len, {src, dst},
                    [=](int32_t i) { dst[i] = float(std::atan2(double(src[i].im), double(src[i].re))); });
    }
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    Phases<2>(&src->re, &src->im, dst, len);
    _mm_setcsr(_mm_getcsr() & ~uint32_t(_MM_EXCEPT_INVALID | _MM_EXCEPT_UNDERFLOW));
    return RVecStatusOk;
}

}  // namespace RVEC_VARIANT
