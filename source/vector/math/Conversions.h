#pragma once
// Convert vectors to another number type. Source and destination must not overlap. These return -8 for a null
// pointer and -6 for a length below 1.
#include "vector/RVecTypes.h"

RVecStatus RVecConvertFloatToDouble(const float* src, double* dst, int32_t len);

// Numbers that are too large for a float become the largest float, never infinity. NaN becomes 0.
RVecStatus RVecConvertDoubleToFloat(const double* src, float* dst, int32_t len);

// These don't scale the integers to the range of audio.
RVecStatus RVecConvertInt16ToFloat(const int16_t* src, float* dst, int32_t len);
RVecStatus RVecConvertInt32ToFloat(const int32_t* src, float* dst, int32_t len);
