#include "vector/math/RVecMathTables.h"
#include "vector/math/VectorMath.h"
#include "vector/math/kernels/Lanes.h"

// The logarithm of 2^e m is e log10 2 + log10 m.
namespace RVEC_VARIANT {
namespace {

// For the node nearest to m, the table contains a factor r, so that m r is nearly 1 / ln 10, and the
// logarithm to which that corresponds. A short series adds the remainder. The sum consists of a high part,
// which needs no rounding, and a low part.
struct ByTable {
    static constexpr float scale = 0x1p23f, logarithmOfScale = 6.923689842224121f;
    static float OfNaN(float x) { return x; }

    static Floats Log10(Floats x, float offset) {
        const Ints node = ((Ints(x) & 0x007F8000) + 0x8000) >> 16;
        const auto row = [&](int lane) { return Load(&RVecLog10Table[uint32_t(node[lane])].r); };
        __m128 r = row(0), sameR = row(1), nodeHigh = row(2), nodeLow = row(3);
        _MM_TRANSPOSE4_PS(r, sameR, nodeHigh, nodeLow);

        const Floats e =
            ToFloats(Ints(UnsignedInts(x) - 0x3F3F8000) >> 23);  // one more from m = 1.5 on, like the table
        const Floats m = Floats((Ints(x) & fractionBits) | one);
        const Floats mHigh = Floats(Ints(m) & int32_t(0xFFFF8000));
        const Floats near = mHigh * r - 0.43359375f, rest = (m - mHigh) * r, t = rest + near;
        const Floats curve = Polynomial(t, -3.0718326568603516f, 1.7758978605270386f, -1.1550167798995972f,
                                        0.00161610241048038f);

        const Floats high = near + (0.3125f * e + nodeHigh);
        const Floats low = -0.011470003984868526f * e + nodeLow;
        const Ints isNearOne = low == 0;  // where the logarithm is so small that `rest` counts as high
        return t * curve + low + (isNearOne ? All(0) : rest) - offset + (isNearOne ? high + rest : high);
    }
};

// Uses one polynomial for m from sqrt(1/2) to sqrt(2).
struct ByPolynomial {
    static constexpr float scale = 0x1p126f, logarithmOfScale = 37.929779052734375f;
    static float OfNaN(float x) { return x + x; }  // makes a signalling NaN quiet

    static Floats Log10(Floats x, float offset) {
        const Ints fraction = Ints(x) & fractionBits;
        const Ints isAboveRoot = fraction > 0x003504F2;  // then m is halved, and e increased by one
        const Floats e = ToFloats((Ints(x) >> 23) - 127 - isAboveRoot);
        const Floats u = Floats((fraction | one) + (isAboveRoot << 23)) - 1;
        const Floats curve = Polynomial(u, 0.07724829018115997f, -0.11838517338037491f, 0.1461581140756607f,
                                        -0.21687212586402893f, 0.4342779815196991f);
        return curve * u + 0.3010300099849701f * e - offset;
    }
};

// Returns the logarithm of 0 and of subnormal, negative, infinite or NaN elements.
template <class Method>
float RVecLog10SpecialCase(float x, RVecStatus& status) {
    const int32_t bits = Ints(All(x))[0], magnitude = bits & ~signBit;
    if (magnitude == 0) {
        status = RVecStatusMathSingularity;
        return -__builtin_inff();
    }
    if (magnitude > infinity) return Method::OfNaN(x);
    if (bits < 0) {
        status = RVecStatusMathDomain;
        return -__builtin_nanf("");
    }
    if (magnitude == infinity) return x;
    return Method::Log10(All(x * Method::scale), Method::logarithmOfScale)[0];
}

template <class Method>
RVecStatus Logarithms(const float* src, float* dst, int32_t len) {
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    return WithMathMode([=] {
        RVecStatus status = RVecStatusOk;
        ForEachFour(src, dst, len, [&](Floats x) {
            Floats logarithm = Method::Log10(x, 0);
            const Ints isSpecial = IsSpecial(x);
            if (!Any(isSpecial)) return logarithm;
            for (int lane = 0; lane < 4; ++lane) {
                if (isSpecial[lane]) logarithm[lane] = RVecLog10SpecialCase<Method>(x[lane], status);
            }
            return logarithm;
        });
        return status;
    });
}

}  // namespace

RVecStatus RVecLog10Float(const float* src, float* dst, int32_t len) {
    return Logarithms<ByTable>(src, dst, len);
}

RVecStatus RVecLog10FastFloat(const float* src, float* dst, int32_t len) {
    using Method = std::conditional_t<variant == RVecVariantSse2, ByTable, ByPolynomial>;
    return Logarithms<Method>(src, dst, len);
}

}  // namespace RVEC_VARIANT
