#include <bit>
#include <cmath>
#include <limits>

#include "vector/math/RVecMathTables.h"
#include "vector/math/SpecialCases.h"

namespace {

constexpr float infinity = std::numeric_limits<float>::infinity();

// Returns a number that increases with |x|, and is highest for NaN. Unlike a comparison of floats, this sets
// no exception flag for NaN.
int32_t MagnitudeBits(float x) {
    return std::bit_cast<int32_t>(std::abs(x));
}
bool IsNaN(float x) {
    return MagnitudeBits(x) > MagnitudeBits(infinity);
}
bool IsOrdinary(float x) {
    return MagnitudeBits(x) > 0 && MagnitudeBits(x) < MagnitudeBits(infinity);
}

// From 2^24 on, every float is an even number.
bool IsWhole(float e) {
    return std::abs(e) >= 0x1p24f || float(int32_t(e)) == e;
}
bool IsOdd(float e) {
    return std::abs(e) < 0x1p24f && IsWhole(e) && int32_t(e) % 2 != 0;
}

float DomainError(float result, RVecStatus& status) {
    status = RVecStatusMathDomain;
    RVecMathRaiseException(RVecMathErrorInvalid);
    return result;
}

// Returns the powers that need no calculation, and handles those that don't exist.
float RVecPowSpecialValues(float x, float e, RVecStatus& status) {
    if (MagnitudeBits(e) == 0) return 1;
    if (IsNaN(x)) return x;
    if (x == 1) return 1;
    if (IsNaN(e)) return e;
    if (x == -1 && MagnitudeBits(e) == MagnitudeBits(infinity)) return 1;
    if (x < 0 && IsOrdinary(x) && IsOrdinary(e))
        return DomainError(-std::numeric_limits<float>::quiet_NaN(), status);

    // Here the base is 0 or infinite, or the exponent is infinite. So the power is 0 or infinite.
    const float magnitude = (std::abs(x) > 1) == (e > 0) ? infinity : 0;
    const float power = IsOdd(e) ? std::copysign(magnitude, x) : magnitude;
    return x == 0 && e < 0 ? DomainError(power, status) : power;
}

// Returns ln a for a positive normal number a = 2^k m. ln m is the sum of the logarithm of c, the nearest
// node in the table, and of the series of ln(1 + u) for the distance from c.
double Logarithm(double a) {
    int k;
    const double m = 2 * std::frexp(a, &k);
    const auto i = int32_t((m - 1) * 256 + 0.5);
    const RVecPowLogRow& node = RVecPowLogTable[i];
    const double u = (m - (1 + i / 256.0)) * node.reciprocal;
    const double series = u + (0.33333333333238757 * u - 0.4999999999992423) * u * u;
    return series + ((k - 1) * 0.6931471805599453 + node.logarithm);
}

// Returns e^y, calculated as 2^s 2^(j/128) e^r.
double Exponential(double y) {
    if (std::abs(y) >= 708.396484375) return y < 0 ? 0 : std::numeric_limits<double>::max();
    constexpr double rounder = 0x1.8p52;  // adding and subtracting it rounds to an integer
    const double steps = (y * 184.6649652337873 + rounder) - rounder;  // of ln 2 / 128
    const double r = y - steps * 0.0054152123481245725;
    const auto n = int32_t(steps);
    const double power = std::bit_cast<double>(RVecPowExp2Table[n & 127] + (uint64_t(1023 + (n >> 7)) << 52));
    return power + (r + (r * 0.16666666666666666 + 0.5) * r * r) * power;
}

}  // namespace

float RVecPowSpecialCase(float x, float e, RVecStatus& status) {
    if (!IsOrdinary(x) || !IsOrdinary(e) || (x < 0 && !IsWhole(e))) return RVecPowSpecialValues(x, e, status);

    const double magnitude = std::abs(x);
    const bool subnormal = magnitude < std::numeric_limits<float>::min();
    const double logarithm =
        subnormal ? Logarithm(magnitude * 9744803446.248903) - 23 : Logarithm(magnitude);  // e^23
    const double power = Exponential(e * logarithm);
    return float(x < 0 && IsOdd(e) ? -power : power);
}
