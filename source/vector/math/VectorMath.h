#pragma once
// Mathematical functions on vectors. The destination may be the same vector as the source.
//
// These return -8 for a null pointer and -6 for a length below 1. A positive status is a warning, and all
// results are written. RVecStatusMathDomain means that for some element the function has no real value (the
// result is NaN) or, in case of powers, an infinite one. Fast functions are less exact; on the oldest
// processors they are the same as the others. The last bit of a power, sine or cosine depends on the
// processor and on neighbouring elements.
#include "vector/RVecTypes.h"

// The logarithm of 0 is -infinity, with the warning RVecStatusMathSingularity. If there are zeros and
// negative elements, the last one of them determines the warning.
RVecStatus RVecLog10Float(const float* src, float* dst, int32_t len);      // error below 1 ulp
RVecStatus RVecLog10FastFloat(const float* src, float* dst, int32_t len);  // error below 1.3e-5

RVecStatus RVecSqrtFloat(const float* src, float* dst, int32_t len);      // error below 1 ulp
RVecStatus RVecSqrtFastFloat(const float* src, float* dst, int32_t len);  // exact to 11 bits

// dst[i] = src[i]^e. The error is below 1 ulp, or below 4 ulp for exponents in the tens of thousands.
// Exponent 2 is calculated by multiplication, and with "Alt" also 3 and 4, except on the oldest processors.
RVecStatus RVecPowConstFloat(const float* src, float e, float* dst, int32_t len);
RVecStatus RVecPowConstAltFloat(const float* src, float e, float* dst, int32_t len);

// dst[i] = src1[i]^src2[i]. Both functions do the same.
RVecStatus RVecPowFloat(const float* src1, const float* src2, float* dst, int32_t len);
RVecStatus RVecPowAltFloat(const float* src1, const float* src2, float* dst, int32_t len);

// Sine and cosine of angles in radians. The warning means that an angle is infinite. The error is below 1
// ulp, and below 1.5e-5 for the fast function.
RVecStatus RVecSinCosFloat(const float* src, float* sinDst, float* cosDst, int32_t len);
RVecStatus RVecSinCosFastFloat(const float* src, float* sinDst, float* cosDst, int32_t len);
