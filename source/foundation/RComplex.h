#pragma once

// For response graphs: a quotient whose steps cannot overflow.
struct RComplex {
    double real = 0.0;
    double imaginary = 0.0;

    // Throws for a divisor of 0 and then leaves the number as it was.
    RComplex& DivideAssign(const RComplex& divisor);
};
