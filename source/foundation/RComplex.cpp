#include "foundation/RComplex.h"

#include <cmath>

#include "foundation/RException.h"

// Smith's method: both parts are scaled by the larger part of the divisor.
RComplex& RComplex::DivideAssign(const RComplex& divisor) {
    const auto expectNonzero = [](double value) {
        if (value == 0.0) throw RException("Complex division by zero.");
        return value;
    };
    if (std::abs(divisor.imaginary) < std::abs(divisor.real)) {
        const double ratio = divisor.imaginary / divisor.real;
        const double denominator = expectNonzero(divisor.imaginary * ratio + divisor.real);
        return *this = {(real + imaginary * ratio) / denominator, (imaginary - real * ratio) / denominator};
    }
    const double ratio = divisor.real / expectNonzero(divisor.imaginary);
    const double denominator = expectNonzero(divisor.real * ratio + divisor.imaginary);
    return *this = {(real * ratio + imaginary) / denominator, (imaginary * ratio - real) / denominator};
}
