#pragma once
// Calculate single elements for which the vector code of powers, sine and cosine doesn't work. These
// functions accept any element, and calculate in double precision up to the final rounding. The
// thread must round to nearest.
#include "vector/RVecTypes.h"

// Returns x^e. Sets the status if there is no real power, and for a zero base with a negative exponent.
float RVecPowSpecialCase(float x, float e, RVecStatus& status);

// Calculates sine and cosine of x. Sets the status if x is infinite.
void RVecSinCosSpecialCase(float x, float& sine, float& cosine, RVecStatus& status);

enum RVecMathError : int32_t {
    RVecMathErrorOverflow = 12,
    RVecMathErrorUnderflow = 17,
    RVecMathErrorDivideByZero = 18,
    RVecMathErrorInvalid = 19,
};

// Triggers the error in the processor, so that its flag is set or, if the caller has unmasked
// it, its exception is raised.
void RVecMathRaiseException(int32_t error);
