#include "vector/fft/RealFft.h"

#include <cmath>

#include "vector/dispatch/RVecMemory.h"
#include "vector/fft/RFftRealContext.h"
#include "vector/fft/kernels/Factors.h"
#include "vector/fft/kernels/SmallTransforms.h"
#include "vector/fft/kernels/Steps.h"

namespace RVEC_VARIANT {
namespace {

using namespace Fft;

// log2 of the size of the work buffer in bytes that callers are told, for orders 14 to 27.
constexpr int8_t largeWorkOrders[][14] = {
    {11, 11, 12, 13, 13, 13, 15, 15, 15, 15, 15, 15, 15, 15},  // Sse2
    {16, 17, 18, 19, 17, 17, 18, 19, 19, 18, 18, 19, 18, 18},  // Sse3
    {16, 17, 18, 19, 20, 17, 18, 19, 19, 18, 18, 19, 20, 18},  // Ssse3
    {16, 17, 18, 19, 20, 17, 18, 17, 18, 19, 18, 19, 20, 17},  // Sse41
    {16, 17, 18, 19, 20, 17, 18, 17, 18, 19, 18, 19, 20, 17},  // Avx
};

int32_t WorkBytes(int32_t order) {
    if (order >= 14) return 1 << largeWorkOrders[variant][order - 14];
    return order < 7 || variant == RVecVariantSse2 ? 0 : 4 << order;
}

RVecStatus CheckContext(const RFftRealContext* context) {
    if (!context) return RVecStatusNullPointer;
    return context->tag == RFftTagReal ? RVecStatusOk : RVecStatusWrongContext;
}

template <bool inverse>
RVecStatus TransformReal(const float* src, float* dst, const RFftRealContext* context) {
    if (const RVecStatus bad = CheckContext(context)) return bad;
    if (context->variant != variant) return RVecStatusWrongContext;
    if (!src || !dst) return RVecStatusNullPointer;
    const float scale = inverse ? context->inverseScale : context->forwardScale;
    if (context->order < smallOrders) {
        smallTransforms<inverse>[context->order](src, dst, scale);
        return RVecStatusOk;
    }

    const Shape shape(context->order);
    if (inverse) {
        EvenAndOdd<inverse>(src, dst, shape.points, context->halfFactors, scale);
        src = dst;
    }
    AcrossBlocks<inverse>(src, dst, shape.blockCells, context->cellFactors);
    for (size_t block = 0; block < lanes; ++block)
        WithinBlock(dst + block * shape.blockCells * cellFloats, shape.blockCells, context->cellFactors);
    AcrossLanes<inverse>(dst, shape.blockCells, context->laneFactors);
    if (!inverse) EvenAndOdd<inverse>(dst, dst, shape.points, context->halfFactors, scale);
    return RVecStatusOk;
}

}  // namespace

RVecStatus RFftRealCreate(RFftRealContext** out, int32_t order, int32_t scale, int32_t) {
    if (!out) return RVecStatusNullPointer;
    if (order < 0 || order > 30) return RVecStatusBadFftOrder;
    const bool forward = scale == RFftScaleForward || scale == RFftScaleSqrt;
    const bool inverse = scale == RFftScaleInverse || scale == RFftScaleSqrt;
    if (!forward && !inverse && scale != RFftScaleNone) return RVecStatusBadFftFlag;
    if (order > 27) return RVecStatusBadFftOrder;

    const Shape shape(order < smallOrders ? 0 : order);
    const size_t factorFloats = 2 * shape.cells + 4 * shape.points;
    const auto context = static_cast<RFftRealContext*>(
        RVecAlloc(int64_t(sizeof(RFftRealContext) + factorFloats * sizeof(float))));
    if (!context) return RVecStatusNoMemory;

    const double samples = std::ldexp(1, order);
    const float normalization = float(1 / (scale == RFftScaleSqrt ? std::sqrt(samples) : samples));
    const auto cellFactors = reinterpret_cast<RVecComplex*>(context + 1);
    const auto laneFactors = reinterpret_cast<float*>(cellFactors + shape.cells);
    const auto halfFactors = laneFactors + 2 * shape.points;
    *context = {.tag = RFftTagReal,
                .variant = variant,
                .order = order,
                .forwardScale = forward ? normalization : 1,
                .inverseScale = inverse ? normalization : 1,
                .cellFactors = cellFactors,
                .laneFactors = laneFactors,
                .halfFactors = halfFactors};
    FillCellFactors(cellFactors, shape);
    FillLaneFactors(laneFactors, shape);
    FillHalfFactors(halfFactors, shape);
    *out = context;
    return RVecStatusOk;
}

RVecStatus RFftRealFree(RFftRealContext* context) {
    if (const RVecStatus bad = CheckContext(context)) return bad;
    context->tag = 0;
    RVecFree(context);
    return RVecStatusOk;
}

RVecStatus RFftRealGetBufferSize(const RFftRealContext* context, int32_t* bytes) {
    if (!bytes) return RVecStatusNullPointer;
    if (const RVecStatus bad = CheckContext(context)) return bad;
    const int32_t work = WorkBytes(context->order);
    *bytes = work > 0 ? work + 32 : 0;  // 32 more, so that the buffer needs no alignment
    return RVecStatusOk;
}

RVecStatus RFftRealForwardCore(const float* samples, float* spectrum, const RFftRealContext* context, void*) {
    return TransformReal<false>(samples, spectrum, context);
}

RVecStatus RFftRealInverseCore(const float* spectrum, float* samples, const RFftRealContext* context, void*) {
    return TransformReal<true>(spectrum, samples, context);
}

RVecStatus RFftRealForwardInPlace(float* samples, const RFftRealContext* context, void*) {
    return TransformReal<false>(samples, samples, context);
}

RVecStatus RFftRealInverseInPlace(float* spectrum, const RFftRealContext* context, void*) {
    return TransformReal<true>(spectrum, spectrum, context);
}

}  // namespace RVEC_VARIANT
