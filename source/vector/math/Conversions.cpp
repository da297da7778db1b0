#include "vector/math/Conversions.h"

#include "vector/dispatch/Forwarding.h"

// The implementations have the same names and are in kernels/.
RVEC_OPERATION(3, RVecConvertFloatToDouble)
RVEC_OPERATION(3, RVecConvertDoubleToFloat)
RVEC_OPERATION(3, RVecConvertInt16ToFloat)
RVEC_OPERATION(3, RVecConvertInt32ToFloat)
