#pragma once
// Convert complex numbers to polar form. The result must not overlap the source. These return -8 for a null
// pointer and -6 for a length below 1.
#include "vector/RVecTypes.h"

// On all but the oldest processors, this calculates squares in float: magnitudes from 1.8e19 on become
// infinite, and below 1e-19 they become inexact and soon 0.
RVecStatus RVecMagnitudeComplex(const RVecComplex* src, float* dst, int32_t len);

// In radians from -pi to pi; error below 6e-7.
RVecStatus RVecPhaseComplex(const RVecComplex* src, float* dst, int32_t len);
