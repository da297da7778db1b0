#include "vector/core/Vectors.h"

#include "vector/dispatch/Forwarding.h"

// The implementations have the same names and are in kernels/.
RVEC_OPERATION(3, RVecCopyFloat)
RVEC_OPERATION(3, RVecCopyDouble)
RVEC_OPERATION(3, RVecMoveFloat)
RVEC_OPERATION(2, RVecZeroFloat)
RVEC_OPERATION(2, RVecZeroDouble)
RVEC_OPERATION(3, RVecFillFloat)
RVEC_OPERATION(3, RVecFillDouble)
RVEC_OPERATION(3, RVecReverseFloat)
RVEC_OPERATION(2, RVecReverseInPlaceFloat)

RVEC_OPERATION(4, RVecAddFloat)
RVEC_OPERATION(3, RVecAddInPlaceFloat)
RVEC_OPERATION(4, RVecAddConstFloat)
RVEC_OPERATION(3, RVecAddConstInPlaceFloat)
RVEC_OPERATION(3, RVecAddConstInPlaceDouble)
RVEC_OPERATION(4, RVecSubFloat)
RVEC_OPERATION(3, RVecSubInPlaceFloat)
RVEC_OPERATION(3, RVecMulConstInPlaceFloat)
RVEC_OPERATION(4, RVecMulComplex)
RVEC_OPERATION(6, RVecAddProductsComplex)
RVEC_OPERATION(3, RVecSquareFloat)
RVEC_OPERATION(2, RVecSquareInPlaceFloat)
RVEC_OPERATION(3, RVecAbsFloat)
RVEC_OPERATION(2, RVecAbsInPlaceFloat)
RVEC_OPERATION(4, RVecAddProductFloat)

RVEC_OPERATION(4, RVecDotProductFloat)
RVEC_OPERATION(3, RVecMinFloat)
RVEC_OPERATION(3, RVecMaxFloat)
RVEC_OPERATION(4, RVecMinMaxFloat)
RVEC_OPERATION(4, RVecMinIndexFloat)
RVEC_OPERATION(4, RVecMaxIndexFloat)

RVEC_OPERATION(2, RVecWindowBartlettInPlaceFloat)
RVEC_OPERATION(2, RVecWindowHannInPlaceFloat)
RVEC_OPERATION(2, RVecWindowBlackmanInPlaceFloat)
