#include <cmath>

#include "vector/math/kernels/Lanes.h"

// A square root is x times its reciprocal square root. Older processors estimate the reciprocal one to 11
// bits much faster than they calculate a square root. Newer ones calculate exact square roots fast.
namespace RVEC_VARIANT {
namespace {

Floats EstimatedRoot(Floats x) {
    return _mm_rsqrt_ps(x) * x;
}

// The estimate is truncated, so that its error is exact. A series then corrects that error.
Floats CorrectedRoot(Floats x) {
    const auto upperBits = [](Floats number) { return Floats(Ints(number) & int32_t(0xFFFF8000)); };
    const Floats y = upperBits(_mm_rsqrt_ps(x)), high = upperBits(x), low = x - high;
    const Floats error = y * y * low + (high * (y * y) - 1);
    const Floats correction = Polynomial(error, -0.3125f, 0.375f, -0.5f) * error;
    return (correction * y * x + low * y) + high * y;
}

// The estimates only work for normal numbers. Subnormal numbers are scaled up to normal ones. All others use
// the exact instruction, which is fast for them.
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
    return WithMathMode([=] { return roots(src, dst, len); });
}

RVecStatus RVecSqrtFastFloat(const float* src, float* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    constexpr auto roots = EstimatedRoots < variant == RVecVariantSse2 ? CorrectedRoot : EstimatedRoot > ;
    return WithMathMode([=] { return roots(src, dst, len); });
}

}  // namespace RVEC_VARIANT
