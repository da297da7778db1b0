#pragma once

#include <cmath>
#include <limits>

// Rounds to the nearest integer, and halves always up, also below 0. Texts and steps use this.
inline double RRoundHalfUp(double number) noexcept {
    const double whole = std::floor(number);
    return number - whole >= 0.5 ? whole + 1.0 : whole;
}

// Converts a number to another type. For integers it rounds towards 0. Numbers out of range become the
// largest or smallest number of the type, and NaN becomes 0.
template <class T>
T RNarrow(double number) noexcept {
    using Limits = std::numeric_limits<T>;
    if (std::isnan(number)) return 0;
    if (number >= static_cast<double>(Limits::max())) return Limits::max();
    if (number <= static_cast<double>(Limits::lowest())) return Limits::lowest();
    return static_cast<T>(number);
}
