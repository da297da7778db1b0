#include "vector/iir/Iir.h"

#include "vector/dispatch/Forwarding.h"

// The implementations have the same names and are in kernels/.
RVEC_OPERATION(4, RIirCreateBiquadDouble)
RVEC_OPERATION(4, RIirCreateBiquadFloatInDouble)
RVEC_OPERATION(4, RIirCreateBiquadFloat)
RVEC_OPERATION(2, RIirSetTapsDouble)
RVEC_OPERATION(2, RIirSetTapsFloatInDouble)
RVEC_OPERATION(2, RIirSetTapsFloat)
RVEC_OPERATION(4, RIirFilterDouble)
RVEC_OPERATION(4, RIirFilterFloatInDouble)
RVEC_OPERATION(4, RIirFilterFloat)
RVEC_OPERATION(1, RIirFreeDouble)
RVEC_OPERATION(1, RIirFreeFloatInDouble)
RVEC_OPERATION(1, RIirFreeFloat)
