#include "vector/core/PixelBlocks.h"

#include "vector/dispatch/Forwarding.h"

// What each of them does stands under the same name in kernels/.
RVEC_OPERATION(5, RVecCopyImagePixel32)
RVEC_OPERATION(4, RVecFillImagePixel32)
