#include "vector/core/PixelBlocks.h"

#include "vector/dispatch/Forwarding.h"

// The implementations have the same names and are in kernels/.
RVEC_OPERATION(5, RVecCopyImagePixel32)
RVEC_OPERATION(4, RVecFillImagePixel32)
