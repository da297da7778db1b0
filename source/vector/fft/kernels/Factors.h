#pragma once
#include <cmath>

#include "vector/fft/kernels/Steps.h"

// The factors that the steps of a transform multiply by: roots of unity, e^(-2 pi i k / n).
namespace RVEC_VARIANT::Fft {

inline Complex<double> Root(size_t k, size_t n) {
    const double angle = 2 * std::numbers::pi * double(k) / double(n);
    return {std::cos(angle), -std::sin(angle)};
}

// One factor for each cell, in one array for AcrossBlocks and for all levels of WithinBlock. The first of the
// parts that are joined needs no factors, so the levels below use its part of the array.
inline void FillCellFactors(RVecComplex* factors, const Shape& shape) {
    const auto set = [=](size_t cell, Complex<double> root) {
        factors[cell] = {float(root.re), float(root.im)};
    };
    for (size_t block = 1; block < lanes; ++block) {
        for (size_t i = 0; i < shape.blockCells; ++i)
            set(block * shape.blockCells + i, Root(block * i, shape.cells));
    }
    for (size_t cells = shape.blockCells; cells > 16; cells /= 8) {
        const size_t span = cells / 8;
        for (size_t part = 1; part < 8; ++part) {
            for (size_t i = 0; i < span; ++i)
                set(Reversed(part, 8) * span + i, Root(part * i, cells));
        }
    }
}

// One factor for each point, in the order in which AcrossLanes reads them.
inline void FillLaneFactors(float* factors, const Shape& shape) {
    for (size_t bin = 0; bin < shape.cells; ++bin, factors += cellFloats) {
        const Complex<double> root = Root(bin, shape.points);
        Complex<double> power{1, 0};
        for (size_t lane = 0; lane < lanes; ++lane, power = power * root) {
            factors[lane] = float(power.re);
            factors[lanes + lane] = float(power.im);
        }
    }
}

// -i times the root of each bin, from bin 1 on. EvenAndOdd multiplies interleaved pairs, so each real part is
// stored twice, and each imaginary part with both signs.
inline void FillHalfFactors(float* factors, const Shape& shape) {
    for (size_t bin = 1; bin <= shape.points / 2; bin += lanes / 2, factors += cellFloats) {
        for (size_t lane = 0; lane < lanes; lane += 2) {
            const Complex<double> root = Root(bin + lane / 2, 2 * shape.points);
            factors[lane] = factors[lane + 1] = float(root.im);
            factors[lanes + lane] = float(root.re);
            factors[lanes + lane + 1] = -float(root.re);
        }
    }
}

}  // namespace RVEC_VARIANT::Fft
