#include "vector/math/ComplexMath.h"

#include "vector/dispatch/Forwarding.h"

// The implementations have the same names and are in kernels/.
RVEC_OPERATION(3, RVecMagnitudeComplex)
RVEC_OPERATION(3, RVecPhaseComplex)
