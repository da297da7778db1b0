#pragma once

// A complex number with a division that needs no squares, which could overflow.
struct RComplex {
    double real = 0.0;
    double imaginary = 0.0;

    // Divides this number by `divisor`. If that is 0, this throws and leaves the number unchanged.
    RComplex& DivideAssign(const RComplex& divisor);
};
