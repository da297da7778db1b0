#include "vector/math/SpecialCases.h"
#include "vector/math/kernels/Lanes.h"

// After subtracting the nearest number of quarter circles, an angle is between -45 and 45 degrees, where
// short polynomials give sine and cosine. Every quarter circle swaps the two and changes one sign.
namespace RVEC_VARIANT {
namespace {

// Calculate sine and cosine of x - quarters * pi/2.
struct InDouble {
    // A single element uses another order of operations than a group, so it may be rounded differently.
    template <bool isGroup>
    [[gnu::always_inline]] static void SineCosine(Floats x, Floats quarters, Floats& sine, Floats& cosine) {
        const Doubles n = ToDoubles(quarters);
        const Doubles r = ToDoubles(x) - n * 1.5707963267923333 - n * 2.563344151594519e-12;
        const Doubles z = r * r;
        const Doubles bend =
            Polynomial(z, -0.00019515283190447318, 0.008332160761521766, -0.16666654612881793) * z;
        sine = ToFloats(isGroup ? (bend + 1) * r : bend * r + r);
        cosine = ToFloats(
            Polynomial(z, 2.443315705834904e-05, -0.0013887316254360454, 0.04166664568297557, -0.5, 1.0));
    }
};

struct InFloat {
    template <bool>
    [[gnu::always_inline]] static void SineCosine(Floats x, Floats n, Floats& sine, Floats& cosine) {
        const Floats r = x - n * 1.5703125f - n * 0.0004837513f - n * 7.54979e-08f;
        const Floats z = r * r;
        sine = Polynomial(z, 0.008163282f, -0.1666339f, 1.0f) * r;
        cosine = Polynomial(z, 0.040458452f, -0.49976057f, 1.0f);
    }
};

// Returns false if any angle is above 10000 or below -10000.
template <class Precision, int32_t size>
bool QuickSinesCosines(const float* src, float* sinDst, float* cosDst) {
    Ints isFar = {};
    for (int32_t i = 0; i < size; i += 4)
        isFar |= (Ints(Load<size>(src + i)) & ~signBit) > Ints(All(10000));  // infinity and NaN too
    if (Any(isFar)) return false;

    for (int32_t i = 0; i < size; i += 4) {
        const Floats x = Load<size>(src + i);
        constexpr float rounder = 0x1.8p23f;  // adding it leaves an integer in the lowest bits
        const Floats distance = Floats(Ints(x) & ~signBit), rounded = distance * 0.63661975f + rounder;
        Floats sine, cosine;
        Precision::template SineCosine<size != 1>(distance, rounded - rounder, sine, cosine);

        const UnsignedInts quarter = UnsignedInts(rounded) << 30;  // 0 to 3, in the two highest bits
        const Ints isSwapped = Ints(quarter << 1) < 0;
        const UnsignedInts sineSign = (quarter ^ UnsignedInts(x)) & 0x80000000;
        const UnsignedInts cosineSign = (quarter + 0x40000000) & 0x80000000;
        Store<size>(sinDst + i, Floats(UnsignedInts(isSwapped ? cosine : sine) ^ sineSign));
        Store<size>(cosDst + i, Floats(UnsignedInts(isSwapped ? sine : cosine) ^ cosineSign));
    }
    return true;
}

template <class Precision>
RVecStatus SinesCosines(const float* src, float* sinDst, float* cosDst, int32_t len) {
    if (const RVecStatus bad = Check(len, src, sinDst, cosDst)) return bad;
    return WithMathMode([=] {
        RVecStatus status = RVecStatusOk;
        ForEachGroup(
            len / groupSize * groupSize, len,
            [=](int32_t i, auto size) {
                return QuickSinesCosines<Precision, size>(src + i, sinDst + i, cosDst + i);
            },
            [&](int32_t i) { RVecSinCosSpecialCase(src[i], sinDst[i], cosDst[i], status); });
        return status;
    });
}

}  // namespace

RVecStatus RVecSinCosFloat(const float* src, float* sinDst, float* cosDst, int32_t len) {
    return SinesCosines<InDouble>(src, sinDst, cosDst, len);
}

RVecStatus RVecSinCosFastFloat(const float* src, float* sinDst, float* cosDst, int32_t len) {
    using Precision = std::conditional_t<variant == RVecVariantSse2, InDouble, InFloat>;
    return SinesCosines<Precision>(src, sinDst, cosDst, len);
}

}  // namespace RVEC_VARIANT
