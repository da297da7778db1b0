#pragma once
// For kernel files only.
#include "vector/dispatch/Variant.h"

namespace RVEC_VARIANT {

// Vectors of two and four doubles. Operators work on each element separately.
//
//     FourDoubles x = SideBySide(TwoDoubles{1, 2}, TwoDoubles{3, 4});
//     x = 0.5 * x + x;
//     First(x)[0], Second(x)[1]
using TwoDoubles = double __attribute__((vector_size(16)));

#ifdef __AVX__
using FourDoubles = double __attribute__((vector_size(32)));

[[gnu::always_inline]] inline FourDoubles SideBySide(TwoDoubles first, TwoDoubles second) {
    return __builtin_shufflevector(first, second, 0, 1, 2, 3);
}
[[gnu::always_inline]] inline TwoDoubles First(FourDoubles x) {
    return __builtin_shufflevector(x, x, 0, 1);
}
[[gnu::always_inline]] inline TwoDoubles Second(FourDoubles x) {
    return __builtin_shufflevector(x, x, 2, 3);
}
#else
// For a vector that is wider than the processor's registers, the compiler would generate slow code.
struct FourDoubles {
    TwoDoubles first, second;

    [[gnu::always_inline]] friend FourDoubles operator+(FourDoubles a, FourDoubles b) {
        return {a.first + b.first, a.second + b.second};
    }
    [[gnu::always_inline]] friend FourDoubles operator-(FourDoubles a, FourDoubles b) {
        return {a.first - b.first, a.second - b.second};
    }
    [[gnu::always_inline]] friend FourDoubles operator*(FourDoubles a, FourDoubles b) {
        return {a.first * b.first, a.second * b.second};
    }
    [[gnu::always_inline]] friend FourDoubles operator*(double a, FourDoubles b) {
        return {a * b.first, a * b.second};
    }
    [[gnu::always_inline]] friend FourDoubles operator*(FourDoubles a, double b) { return b * a; }
};

[[gnu::always_inline]] inline FourDoubles SideBySide(TwoDoubles first, TwoDoubles second) {
    return {first, second};
}
[[gnu::always_inline]] inline TwoDoubles First(FourDoubles x) {
    return x.first;
}
[[gnu::always_inline]] inline TwoDoubles Second(FourDoubles x) {
    return x.second;
}
#endif

}  // namespace RVEC_VARIANT
