#include <cmath>

#include "vector/core/Vectors.h"
#include "vector/dispatch/Variant.h"

namespace RVEC_VARIANT {

decltype(::RVecCopyFloat) RVecCopyFloat;
decltype(::RVecZeroFloat) RVecZeroFloat;

RVecStatus RVecAddFloat(const float* src1, const float* src2, float* dst, int32_t len) {
    return Each(len, {src1, src2, dst}, [=](int32_t i) { dst[i] = src1[i] + src2[i]; });
}

RVecStatus RVecAddInPlaceFloat(const float* src, float* srcDst, int32_t len) {
    return Each(len, {src, srcDst}, [=](int32_t i) { srcDst[i] += src[i]; });
}

RVecStatus RVecAddConstFloat(const float* src, float c, float* dst, int32_t len) {
    if (c == 0) return RVecCopyFloat(src, dst, len);
    return Each(len, {src, dst}, [=](int32_t i) { dst[i] = src[i] + c; });
}

RVecStatus RVecAddConstInPlaceFloat(float c, float* srcDst, int32_t len) {
    if (c == 0) return Check(len, srcDst);
    return Each(len, {srcDst}, [=](int32_t i) { srcDst[i] += c; });
}

RVecStatus RVecAddConstInPlaceDouble(double c, double* srcDst, int32_t len) {
    if (c == 0) return Check(len, srcDst);
    return Each(len, {srcDst}, [=](int32_t i) { srcDst[i] += c; });
}

RVecStatus RVecSubFloat(const float* src1, const float* src2, float* dst, int32_t len) {
    return Each(len, {src1, src2, dst}, [=](int32_t i) { dst[i] = src2[i] - src1[i]; });
}

RVecStatus RVecSubInPlaceFloat(const float* src, float* srcDst, int32_t len) {
    return Each(len, {src, srcDst}, [=](int32_t i) { srcDst[i] -= src[i]; });
}

RVecStatus RVecMulConstInPlaceFloat(float c, float* srcDst, int32_t len) {
    if (c == 0) return RVecZeroFloat(srcDst, len);
    if (c == 1) return Check(len, srcDst);
    return Each(len, {srcDst}, [=](int32_t i) { srcDst[i] *= c; });
}

RVecStatus RVecMulComplex(const RVecComplex* src1, const RVecComplex* src2, RVecComplex* dst, int32_t len) {
    return Each(len, {src1, src2, dst}, [=](int32_t i) {
        const RVecComplex a = src1[i], b = src2[i];
        dst[i] = {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re};
    });
}

RVecStatus RVecAddProductsComplex(const RVecComplex* src1, const RVecComplex* src2, const RVecComplex* src3,
                                  const RVecComplex* src4, RVecComplex* dst, int32_t len) {
    return Each(len, {src1, src2, src3, src4, dst}, [=](int32_t i) {
        const RVecComplex a = src1[i], b = src2[i], c = src3[i], d = src4[i];
        dst[i] = {(a.re * b.re + c.re * d.re) - (a.im * b.im + c.im * d.im),
                  (a.re * b.im + c.re * d.im) + (a.im * b.re + c.im * d.re)};
    });
}

RVecStatus RVecSquareFloat(const float* src, float* dst, int32_t len) {
    return Each(len, {src, dst}, [=](int32_t i) { dst[i] = src[i] * src[i]; });
}

RVecStatus RVecSquareInPlaceFloat(float* srcDst, int32_t len) {
    return Each(len, {srcDst}, [=](int32_t i) { srcDst[i] *= srcDst[i]; });
}

RVecStatus RVecAbsFloat(const float* src, float* dst, int32_t len) {
    return Each(len, {src, dst}, [=](int32_t i) { dst[i] = std::fabs(src[i]); });
}

RVecStatus RVecAbsInPlaceFloat(float* srcDst, int32_t len) {
    return Each(len, {srcDst}, [=](int32_t i) { srcDst[i] = std::fabs(srcDst[i]); });
}

RVecStatus RVecAddProductFloat(const float* src1, const float* src2, float* srcDst, int32_t len) {
    return Each(len, {src1, src2, srcDst}, [=](int32_t i) { srcDst[i] += src1[i] * src2[i]; });
}

}  // namespace RVEC_VARIANT
