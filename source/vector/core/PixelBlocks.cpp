#include "vector/core/PixelBlocks.h"

#include "vector/dispatch/Forwarding.h"

RVEC_OPERATION(5, RVecCopyImagePixel32)
RVEC_OPERATION(4, RVecFillImagePixel32)
