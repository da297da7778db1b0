#include "vector/math/VectorMath.h"

#include "vector/dispatch/Forwarding.h"

// The implementations have the same names and are in kernels/.
RVEC_OPERATION(3, RVecLog10Float)
RVEC_OPERATION(3, RVecLog10FastFloat)
RVEC_OPERATION(3, RVecSqrtFloat)
RVEC_OPERATION(3, RVecSqrtFastFloat)
RVEC_OPERATION(4, RVecPowConstFloat)
RVEC_OPERATION(4, RVecPowConstAltFloat)
RVEC_OPERATION(4, RVecPowFloat)
RVEC_OPERATION(4, RVecPowAltFloat)
RVEC_OPERATION(4, RVecSinCosFloat)
RVEC_OPERATION(4, RVecSinCosFastFloat)
