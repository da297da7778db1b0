#include "vector/fft/RealFft.h"

#include "vector/dispatch/Forwarding.h"

// The implementations have the same names and are in kernels/.
RVEC_OPERATION(4, RFftRealCreate)
RVEC_OPERATION(1, RFftRealFree)
RVEC_OPERATION(2, RFftRealGetBufferSize)
RVEC_OPERATION(3, RFftRealForwardInPlace)
RVEC_OPERATION(3, RFftRealInverseInPlace)
RVEC_OPERATION(4, RFftRealForwardCore)
RVEC_OPERATION(4, RFftRealInverseCore)
