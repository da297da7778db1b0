#include <limits>

#include "vector/math/SpecialCases.h"

void RVecMathRaiseException(int32_t error) {
    // Volatile, because otherwise the compiler would calculate the results itself, and no flag would be set.
    volatile double zero = 0, one = 1, largest = std::numeric_limits<double>::max();
    volatile double smallest =
        std::numeric_limits<double>::min() * (1 + std::numeric_limits<double>::epsilon());
    volatile double result;
    switch (error) {
        case RVecMathErrorInvalid:
            result = zero / zero;
            break;
        case RVecMathErrorDivideByZero:
            result = one / zero;
            break;
        case RVecMathErrorOverflow:
            result = largest * largest;
            break;
        case RVecMathErrorUnderflow:
            result = smallest * smallest;
            break;
    }
    (void)result;
}
