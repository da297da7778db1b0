#pragma once
// Operations on whole vectors, `len` elements long, with the sources before the destination. They check their
// arguments and allocate nothing: a null pointer gives -8, a length below 1 gives -6, and no result is
// written. Source and destination may be the same vector; where they may overlap otherwise, it is said.
#include "vector/RVecTypes.h"

// Copying and filling
RVecStatus RVecCopyFloat(const float* src, float* dst, int32_t len);
RVecStatus RVecCopyDouble(const double* src, double* dst, int32_t len);
RVecStatus RVecMoveFloat(const float* src, float* dst, int32_t len);  // for vectors that overlap
RVecStatus RVecZeroFloat(float* dst, int32_t len);
RVecStatus RVecZeroDouble(double* dst, int32_t len);
RVecStatus RVecFillFloat(float value, float* dst, int32_t len);
RVecStatus RVecFillDouble(double value, double* dst, int32_t len);
RVecStatus RVecReverseFloat(const float* src, float* dst, int32_t len);  // not for the same vector
RVecStatus RVecReverseInPlaceFloat(float* srcDst, int32_t len);

// Arithmetic. Adding 0 and multiplying by 1 leave every bit as it is; multiplying by 0 clears NaN too.
RVecStatus RVecAddFloat(const float* src1, const float* src2, float* dst, int32_t len);
RVecStatus RVecAddInPlaceFloat(const float* src, float* srcDst, int32_t len);
RVecStatus RVecAddConstFloat(const float* src, float c, float* dst, int32_t len);
RVecStatus RVecAddConstInPlaceFloat(float c, float* srcDst, int32_t len);
RVecStatus RVecAddConstInPlaceDouble(double c, double* srcDst, int32_t len);
RVecStatus RVecSubFloat(const float* src1, const float* src2, float* dst, int32_t len);  // src2 - src1!
RVecStatus RVecSubInPlaceFloat(const float* src, float* srcDst, int32_t len);            // srcDst - src
RVecStatus RVecMulConstInPlaceFloat(float c, float* srcDst, int32_t len);
RVecStatus RVecMulComplex(const RVecComplex* src1, const RVecComplex* src2, RVecComplex* dst, int32_t len);
// src1 * src2 + src3 * src4
RVecStatus RVecAddProductsComplex(const RVecComplex* src1, const RVecComplex* src2, const RVecComplex* src3,
                                  const RVecComplex* src4, RVecComplex* dst, int32_t len);
RVecStatus RVecSquareFloat(const float* src, float* dst, int32_t len);
RVecStatus RVecSquareInPlaceFloat(float* srcDst, int32_t len);
RVecStatus RVecAbsFloat(const float* src, float* dst, int32_t len);
RVecStatus RVecAbsInPlaceFloat(float* srcDst, int32_t len);

// srcDst += src1 * src2, element after element, so that the vectors may overlap in any way.
RVecStatus RVecAddProductFloat(const float* src1, const float* src2, float* srcDst, int32_t len);

// Sums and extremes. The last bits of a sum depend on the processor and on the addresses of the vectors, and
// so does whether a NaN among the elements becomes the extreme.
RVecStatus RVecDotProductFloat(const float* src1, const float* src2, int32_t len, float* result);
RVecStatus RVecMinFloat(const float* src, int32_t len, float* min);
RVecStatus RVecMaxFloat(const float* src, int32_t len, float* max);
RVecStatus RVecMinMaxFloat(const float* src, int32_t len, float* min, float* max);

// The extreme and where it is first found; a NaN counts only in the first place. With a null `index` they are
// RVecMinFloat and RVecMaxFloat.
RVecStatus RVecMinIndexFloat(const float* src, int32_t len, float* min, int32_t* index);
RVecStatus RVecMaxIndexFloat(const float* src, int32_t len, float* max, int32_t* index);

// Multiply by a symmetric window, which is 0 at both ends and 1 in the middle. -6 for vectors shorter than 3.
RVecStatus RVecWindowBartlettInPlaceFloat(float* srcDst, int32_t len);
RVecStatus RVecWindowHannInPlaceFloat(float* srcDst, int32_t len);
RVecStatus RVecWindowBlackmanInPlaceFloat(float* srcDst, int32_t len);
