#include "vector/math/ComplexMath.h"

#include "vector/dispatch/Forwarding.h"

RVEC_OPERATION(3, RVecMagnitudeComplex)
RVEC_OPERATION(3, RVecPhaseComplex)
