#pragma once
// Single elements that the vector code of powers, sine and cosine does not finish. These functions compute
// any element, ordinary ones too, in double precision up to the last rounding. They need rounding to nearest.
#include "vector/RVecTypes.h"

// x^e. Sets the status where no real power exists, and for a zero base with a negative exponent.
float RVecPowSpecialCase(float x, float e, RVecStatus& status);

// Sine and cosine of x. Sets the status for an infinite x.
void RVecSinCosSpecialCase(float x, float& sine, float& cosine, RVecStatus& status);

enum RVecMathError : int32_t {
    RVecMathErrorOverflow = 12,
    RVecMathErrorUnderflow = 17,
    RVecMathErrorDivideByZero = 18,
    RVecMathErrorInvalid = 19,
};

// Lets the processor meet the error, so that its flag rises or, where the caller has unmasked it, its
// exception.
void RVecMathRaiseException(int32_t error);
