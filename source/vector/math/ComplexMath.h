#pragma once
// Complex numbers in polar form. The result must not overlap its source. A null pointer gives -8, a length
// below 1 gives -6.
#include "vector/RVecTypes.h"

// All but the oldest processors square in float: from 1.8e19 on a magnitude is infinite, and below 1e-19 it
// gets inexact, and soon 0.
RVecStatus RVecMagnitudeComplex(const RVecComplex* src, float* dst, int32_t len);

// In radians from -pi to pi; error below 6e-7.
RVecStatus RVecPhaseComplex(const RVecComplex* src, float* dst, int32_t len);
