#pragma once

#include <cmath>
#include <limits>

// How texts and steps round: halves go up, also below 0.
inline double RRoundHalfUp(double number) noexcept {
    const double whole = std::floor(number);
    return number - whole >= 0.5 ? whole + 1.0 : whole;
}

// A fraction as another type of number: whole ones round towards 0, and what is beyond the type becomes its
// largest or smallest number. NaN gives 0.
template <class T>
T RNarrow(double number) noexcept {
    using Limits = std::numeric_limits<T>;
    if (std::isnan(number)) return 0;
    if (number >= static_cast<double>(Limits::max())) return Limits::max();
    if (number <= static_cast<double>(Limits::lowest())) return Limits::lowest();
    return static_cast<T>(number);
}
