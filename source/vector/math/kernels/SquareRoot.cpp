#include <cmath>

#include "vector/math/kernels/Lanes.h"

// A root is x times its reciprocal root. Older processors estimate that one to 11 bits much faster than they
// find a root; newer ones have a fast exact root.
namespace RVEC_VARIANT {
namespace {

Floats EstimatedRoot(Floats x) {
    return _mm_rsqrt_ps(x) * x;
}

// The estimate is cut short, so that its error comes out without rounding; a series takes that error away.
Floats CorrectedRoot(Floats x) {
    const auto upperBits = [](Floats number) { return Floats(Ints(number) & int32_t(0xFFFF8000)); };
    const Floats y = upperBits(_mm_rsqrt_ps(x)), high = upperBits(x), low = x - high;
    const Floats error = y * y * low + (high * (y * y) - 1);
    const Floats correction = Polynomial(error, -0.3125f, 0.375f, -0.5f) * error;
    return (correction * y * x + low * y) + high * y;
}

// Estimates exist for normal numbers only. Subnormal ones are scaled up to those; the rest is quickly exact.
template <Floats (*root)(Floats)>
RVecStatus EstimatedRoots(const float* src, float* dst, int32_t len) {
    Ints isNegative = {};
    ForEachFour(src, dst, len, [&](Floats x) {
        const Ints isSpecial = IsSpecial(x);
        if (!Any(isSpecial)) return root(x);
        const Ints isSubnormal = (Ints(x) > 0) & (Ints(x) <= fractionBits);
        isNegative |= x < 0;
        return isSubnormal ? root(x * 0x1p26f) * 0x1p-13f : isSpecial ? Floats(_mm_sqrt_ps(x)) : root(x);
    });
    return Any(isNegative) ? RVecStatusMathDomain : RVecStatusOk;
}

RVecStatus ExactRoots(const float* src, float* dst, int32_t len) {
    int32_t anyNegative = 0;
    for (int32_t i = 0; i < len; ++i) {
        anyNegative |= src[i] < 0 ? 1 : 0;
        dst[i] = std::sqrt(src[i]);
    }
    return anyNegative ? RVecStatusMathDomain : RVecStatusOk;
}

}  // namespace

RVecStatus RVecSqrtFloat(const float* src, float* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    constexpr auto roots = variant >= RVecVariantSse41 ? ExactRoots : EstimatedRoots<CorrectedRoot>;
    return InMathSetting([=] { return roots(src, dst, len); });
}

RVecStatus RVecSqrtFastFloat(const float* src, float* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    constexpr auto roots = EstimatedRoots < variant == RVecVariantSse2 ? CorrectedRoot : EstimatedRoot > ;
    return InMathSetting([=] { return roots(src, dst, len); });
}

}  // namespace RVEC_VARIANT
