#include "vector/fft/RealFft.h"

#include "vector/dispatch/Forwarding.h"

// What each of them does stands under the same name in kernels/.
RVEC_OPERATION(4, RFftRealCreate)
RVEC_OPERATION(1, RFftRealFree)
RVEC_OPERATION(2, RFftRealGetBufferSize)
RVEC_OPERATION(3, RFftRealForwardInPlace)
RVEC_OPERATION(3, RFftRealInverseInPlace)
RVEC_OPERATION(4, RFftRealForwardCore)
RVEC_OPERATION(4, RFftRealInverseCore)
