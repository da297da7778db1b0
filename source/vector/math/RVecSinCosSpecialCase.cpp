#include <cmath>
#include <limits>
#include <numbers>

#include "vector/math/RVecMathTables.h"
#include "vector/math/SpecialCases.h"

namespace {

// An angle as an integer number of steps of pi/32 and a remainder of at most half a step. The
// table has one row per step.
constexpr double step = std::numbers::pi / 32;
struct Angle {
    int64_t steps;
    double rest;
};

double RoundToInteger(double x) {
    constexpr double rounder = 0x1.8p52;
    return (x + rounder) - rounder;
}

// Subtracts the steps. A step is split into three parts, so that the first two products are exact.
Angle Reduce(double x) {
    const double steps = RoundToInteger(x / step);
    const double rest =
        x - steps * 0.09817477042088285 - steps * 3.798187816439979e-12 - steps * 1.2639164054974691e-22;
    return {int64_t(steps), rest};
}

// The same for a large x, for which no rounded pi would be exact enough: multiplies x by 32/pi, piece by
// piece. Pieces before the first one used here would only add full circles. Those after the last one are
// too small to change a float.
Angle RVecSinCosReduce(float x) {
    const double* const first = RVecFourOverPiChunks + (std::ilogb(x) - 4) / 25;
    const double scaled = std::ldexp(double(x), 3 - 200);
    int64_t steps = 0;
    double rest = 0, lost = 0;  // lost: the rounding errors of `rest`
    for (const double* piece = first; piece != first + 6; ++piece) {
        const double product = scaled * *piece;  // exact: 24 bits times 25
        steps += int64_t(product);
        const double part = product - double(int64_t(product)), before = rest;
        rest += part;
        lost += part - (rest - before);
    }
    const double whole = RoundToInteger(rest);
    return {steps + int64_t(whole), (rest - whole + lost) * step};
}

}  // namespace

void RVecSinCosSpecialCase(float x, float& sine, float& cosine, RVecStatus& status) {
    if (std::isinf(x)) {
        sine = cosine = -std::numeric_limits<float>::quiet_NaN();
        status = RVecStatusMathDomain;
        RVecMathRaiseException(RVecMathErrorInvalid);
        return;
    }
    if (x == 0 || std::isnan(x)) {
        sine = x + x;  // keeps the sign of zero, and quietens a signalling NaN
        cosine = x == 0 ? 1 : x + x;
        return;
    }
    const auto [steps, r] = std::abs(x) < 0x1p17f ? Reduce(x) : RVecSinCosReduce(x);
    const double r2 = r * r;
    const auto series = [r2](double a, double b, double c, double d) {
        return (((a * r2 + b) * r2 + c) * r2 + d) * r2;
    };
    const double sineOfRest = r + series(1.0 / 362880, -1.0 / 5040, 1.0 / 120, -1.0 / 6) * r;
    const double cosineOfRestLess1 = series(1.0 / 40320, -1.0 / 720, 1.0 / 24, -1.0 / 2);
    const auto sineNear = [&](const RVecSinCosRow& row) {
        return float(row.a1 + (row.a1 * cosineOfRestLess1 + (row.a0 + row.a3) * sineOfRest + row.a2));
    };
    sine = sineNear(RVecSinCosTable[steps & 63]);
    cosine = sineNear(RVecSinCosTable[(steps + 16) & 63]);
}
