#include "vector/math/ComplexMath.h"

#include "vector/dispatch/Forwarding.h"

// What each of them does stands under the same name in kernels/.
RVEC_OPERATION(3, RVecMagnitudeComplex)
RVEC_OPERATION(3, RVecPhaseComplex)
