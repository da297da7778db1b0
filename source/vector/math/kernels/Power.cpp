#include "vector/math/RVecMathTables.h"
#include "vector/math/SpecialCases.h"
#include "vector/math/kernels/Lanes.h"

// x^e is exp(e ln x). The product is in double, because its fraction matters even if it is large.
namespace RVEC_VARIANT {
namespace {

// The logarithm of 2^k m is k ln 2 + ln m. ln m is the logarithm of the nearest node in the table, plus a
// series for the distance from that node.
[[gnu::always_inline]] inline Doubles Logarithm(Floats x) {
    const Ints fraction = Ints(x) & fractionBits;
    const Ints i = (fraction + 0x4000) >> 15;
    const auto row = [&](int lane) { return _mm_loadu_pd(&RVecPowLogTable[uint32_t(i[lane])].logarithm); };
    const Doubles even = __builtin_shufflevector(row(0), row(2), 0, 1, 2, 3);
    const Doubles odd = __builtin_shufflevector(row(1), row(3), 0, 1, 2, 3);
    const Doubles logarithmOfNode = __builtin_shufflevector(even, odd, 0, 4, 2, 6);
    const Doubles reciprocalOfNode = __builtin_shufflevector(even, odd, 1, 5, 3, 7);

    const Doubles k = ToDoubles((Ints(x) >> 23) - 127);
    const Doubles u = ToDoubles(Floats(fraction | one) - Floats((i << 15) + one)) * reciprocalOfNode;
    return u + (0.33333333333238757 * u - 0.4999999999992423) * u * u +
           (k * 0.6931471805599453 + logarithmOfNode);
}

// e^y is 2^(n/128) e^r. The table contains a + ab = 2^(j/128) for the lower bits j of n. The upper bits are
// added to the exponent of a float.
[[gnu::always_inline]] inline Floats Exponential(const Doubles& y) {
    constexpr double rounder = 0x1.8p52;  // adding and subtracting it rounds to an integer
    const Doubles steps = (y * 184.6649652337873 + rounder) - rounder;
    const Floats r = ToFloats(y - steps * 0.0054152123481245725);
    const Ints n = ToInts(steps), j = n & 127;
    const auto pair = [&](int lane) {
        return reinterpret_cast<const __m64*>(&RVecPowExp2PairTable[uint32_t(j[lane])]);
    };
    const __m128 lower = _mm_loadh_pi(_mm_loadl_pi(All(0), pair(0)), pair(1));
    const __m128 upper = _mm_loadh_pi(_mm_loadl_pi(All(0), pair(2)), pair(3));
    const Floats a = __builtin_shufflevector(lower, upper, 0, 2, 4, 6);
    const Floats b = __builtin_shufflevector(lower, upper, 1, 3, 5, 7);
    return ((r * r * 0.5f + (b + r)) * a + a) * Floats(((n >> 7) << 23) + one);
}

// Calculates powers of positive normal bases. Returns false if there is another base, or a power that is not
// well within the range of floats. The exponents of elements i to i + 3 start at e[i * step].
template <int32_t size>
bool QuickPowers(const float* x, const float* e, int32_t step, float* dst) {
    Ints isSpecial = {};
    for (int32_t i = 0; i < size; i += 4)
        isSpecial |= IsSpecial(Load<size>(x + i)) | ((Ints(Load<size>(e + i * step)) & ~signBit) >= infinity);
    if (Any(isSpecial)) return false;

    Doubles y[(size + 3) / 4];
    Ints isFar = {};
    for (int32_t i = 0; i < size; i += 4) {
        y[i / 4] = ToDoubles(Load<size>(e + i * step)) * Logarithm(Load<size>(x + i));
        isFar |= (UpperBits(y[i / 4]) & ~signBit) > 0x4055D55C;  // from 87.33380126953125 on
    }
    if (Any(isFar)) return false;

    for (int32_t i = 0; i < size; i += 4)
        Store<size>(dst + i, Exponential(y[i / 4]));
    return true;
}

RVecStatus Powers(const float* x, const float* e, int32_t step, float* dst, int32_t len) {
    RVecStatus status = RVecStatusOk;
    ForEachGroup(
        len / 8 * 8, len,
        [=](int32_t i, auto size) { return QuickPowers<size>(x + i, e + i * step, step, dst + i); },
        [&](int32_t i) { dst[i] = RVecPowSpecialCase(x[i], e[i * step], status); });
    return status;
}

template <class Function>
RVecStatus Products(const float* src, float* dst, int32_t len, Function function) {
    for (int32_t i = 0; i < len; ++i)
        dst[i] = function(src[i]);
    return RVecStatusOk;
}

RVecStatus PowersOf(const float* src, float e, float* dst, int32_t len, bool multipliesMore) {
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    return WithMathMode([=] {
        if (e == 2) return Products(src, dst, len, [](float x) { return x * x; });
        if (e == 3 && multipliesMore) return Products(src, dst, len, [](float x) { return x * x * x; });
        if (e == 4 && multipliesMore) return Products(src, dst, len, [](float x) { return x * x * (x * x); });
        const float four[] = {e, e, e, e};
        return Powers(src, four, 0, dst, len);
    });
}

}  // namespace

RVecStatus RVecPowConstFloat(const float* src, float e, float* dst, int32_t len) {
    return PowersOf(src, e, dst, len, false);
}

RVecStatus RVecPowConstAltFloat(const float* src, float e, float* dst, int32_t len) {
    return PowersOf(src, e, dst, len, variant != RVecVariantSse2);
}

RVecStatus RVecPowFloat(const float* src1, const float* src2, float* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, src1, src2, dst)) return bad;
    return WithMathMode([=] { return Powers(src1, src2, 1, dst, len); });
}

RVecStatus RVecPowAltFloat(const float* src1, const float* src2, float* dst, int32_t len) {
    return RVecPowFloat(src1, src2, dst, len);
}

}  // namespace RVEC_VARIANT
