#pragma once
// Vectors of one number type into vectors of another, which must not overlap. A null pointer gives -8, a
// length below 1 gives -6.
#include "vector/RVecTypes.h"

RVecStatus RVecConvertFloatToDouble(const float* src, double* dst, int32_t len);

// Never infinite: what is too large for a float becomes the largest one. NaN becomes 0.
RVecStatus RVecConvertDoubleToFloat(const double* src, float* dst, int32_t len);

// The integers as they are, not scaled to the range of audio.
RVecStatus RVecConvertInt16ToFloat(const int16_t* src, float* dst, int32_t len);
RVecStatus RVecConvertInt32ToFloat(const int32_t* src, float* dst, int32_t len);
