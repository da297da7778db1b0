#pragma once
// Mathematical functions of whole vectors. A result may take the place of its source.
//
// A null pointer gives -8, a length below 1 gives -6. A positive status is a warning that comes with all
// results: RVecStatusMathDomain for elements where the function has no real value (NaN) or, for powers, an
// infinite one. Fast operations are less exact; on the oldest processors they are the same as the others. The
// last bit of a power, sine or cosine depends on the processor and on neighbouring elements.
#include "vector/RVecTypes.h"

// Of a zero the logarithm is -infinity: a singularity. The last element that is zero or negative decides on
// the warning.
RVecStatus RVecLog10Float(const float* src, float* dst, int32_t len);      // error below 1 ulp
RVecStatus RVecLog10FastFloat(const float* src, float* dst, int32_t len);  // error below 1.3e-5

RVecStatus RVecSqrtFloat(const float* src, float* dst, int32_t len);      // error below 1 ulp
RVecStatus RVecSqrtFastFloat(const float* src, float* dst, int32_t len);  // 11 bits

// dst[i] = src[i]^e. The error of powers is below 1 ulp, with exponents in the ten thousands below 4. "Alt"
// multiplies for exponents 3 and 4 too, not only for 2.
RVecStatus RVecPowConstFloat(const float* src, float e, float* dst, int32_t len);
RVecStatus RVecPowConstAltFloat(const float* src, float e, float* dst, int32_t len);

// dst[i] = src1[i]^src2[i]; both are the same.
RVecStatus RVecPowFloat(const float* src1, const float* src2, float* dst, int32_t len);
RVecStatus RVecPowAltFloat(const float* src1, const float* src2, float* dst, int32_t len);

// Of angles in radians; the warning is for infinite ones. The error is below 1 ulp, that of the fast
// operation below 1.5e-5.
RVecStatus RVecSinCosFloat(const float* src, float* sinDst, float* cosDst, int32_t len);
RVecStatus RVecSinCosFastFloat(const float* src, float* sinDst, float* cosDst, int32_t len);
