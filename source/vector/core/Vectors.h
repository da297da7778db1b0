#pragma once
// Operations on vectors of `len` elements, with the sources before the destination. They allocate nothing and
// check their arguments: for a null pointer they return -8, for a length below 1 they return -6, in both
// cases without writing a result. Source and destination may be the same vector. They may overlap in other
// ways only where a comment says so.
#include "vector/RVecTypes.h"

// Copying and filling
RVecStatus RVecCopyFloat(const float* src, float* dst, int32_t len);
RVecStatus RVecCopyDouble(const double* src, double* dst, int32_t len);
RVecStatus RVecMoveFloat(const float* src, float* dst, int32_t len);  // the vectors may overlap
RVecStatus RVecZeroFloat(float* dst, int32_t len);
RVecStatus RVecZeroDouble(double* dst, int32_t len);
RVecStatus RVecFillFloat(float value, float* dst, int32_t len);
RVecStatus RVecFillDouble(double value, double* dst, int32_t len);
RVecStatus RVecReverseFloat(const float* src, float* dst, int32_t len);  // src and dst must differ
RVecStatus RVecReverseInPlaceFloat(float* srcDst, int32_t len);

// Arithmetic. Adding 0 or multiplying by 1 changes no bit. Multiplying by 0 gives 0, even for NaN.
RVecStatus RVecAddFloat(const float* src1, const float* src2, float* dst, int32_t len);
RVecStatus RVecAddInPlaceFloat(const float* src, float* srcDst, int32_t len);
RVecStatus RVecAddConstFloat(const float* src, float c, float* dst, int32_t len);
RVecStatus RVecAddConstInPlaceFloat(float c, float* srcDst, int32_t len);
RVecStatus RVecAddConstInPlaceDouble(double c, double* srcDst, int32_t len);
RVecStatus RVecSubFloat(const float* src1, const float* src2, float* dst, int32_t len);  // note: src2 - src1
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

// srcDst += src1 * src2, one element after the other, so the vectors may overlap in any way.
RVecStatus RVecAddProductFloat(const float* src1, const float* src2, float* srcDst, int32_t len);

// Sums, minima and maxima. The last bits of a sum depend on the processor and on the addresses of the
// vectors. Whether a NaN among the elements becomes the minimum or maximum depends on them, too.
RVecStatus RVecDotProductFloat(const float* src1, const float* src2, int32_t len, float* result);
RVecStatus RVecMinFloat(const float* src, int32_t len, float* min);
RVecStatus RVecMaxFloat(const float* src, int32_t len, float* max);
RVecStatus RVecMinMaxFloat(const float* src, int32_t len, float* min, float* max);

// Return the minimum or maximum and the index of its first occurrence. A NaN counts only if it is the first
// element. If `index` is null, these do the same as RVecMinFloat and RVecMaxFloat.
RVecStatus RVecMinIndexFloat(const float* src, int32_t len, float* min, int32_t* index);
RVecStatus RVecMaxIndexFloat(const float* src, int32_t len, float* max, int32_t* index);

// Multiply by a symmetric window (0 at both ends, 1 in the middle). Return -6 for fewer than 3 elements.
RVecStatus RVecWindowBartlettInPlaceFloat(float* srcDst, int32_t len);
RVecStatus RVecWindowHannInPlaceFloat(float* srcDst, int32_t len);
RVecStatus RVecWindowBlackmanInPlaceFloat(float* srcDst, int32_t len);
