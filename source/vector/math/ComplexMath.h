#pragma once
// Complex numbers in polar form. A null pointer gives -8, a length below 1 gives -6.
#include "vector/RVecTypes.h"

RVecStatus RVecMagnitudeComplex(const RVecComplex* src, float* dst, int32_t len);
RVecStatus RVecPhaseComplex(const RVecComplex* src, float* dst, int32_t len);  // radians from -pi to pi
