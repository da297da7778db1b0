#pragma once
#include <numbers>
#include <utility>

#include "vector/dispatch/Variant.h"

// Complex arithmetic and Fourier transforms of a few points, all in registers. A Value is one float, or a
// vector of floats that belong to several transforms in parallel.
namespace RVEC_VARIANT::Fft {

#define RVEC_INLINE [[gnu::always_inline]] inline

template <class Value>
struct Complex {
    Value re, im;
};

template <class Value>
RVEC_INLINE Complex<Value> operator+(Complex<Value> a, Complex<Value> b) {
    return {a.re + b.re, a.im + b.im};
}
template <class Value>
RVEC_INLINE Complex<Value> operator-(Complex<Value> a, Complex<Value> b) {
    return {a.re - b.re, a.im - b.im};
}
template <class Value, class Factor>  // a factor has a real and an imaginary part, whatever its type
RVEC_INLINE Complex<Value> operator*(Complex<Value> z, Factor factor) {
    return {z.re * factor.re - z.im * factor.im, z.im * factor.re + z.re * factor.im};
}

// An inverse transform is the forward one with real and imaginary parts exchanged before and after.
template <class Value>
RVEC_INLINE Complex<Value> Exchanged(Complex<Value> z) {
    return {z.im, z.re};
}

// Returns z e^(-2 pi i k / n), with as few operations as this angle needs.
template <size_t k, size_t n, class Value>
RVEC_INLINE Complex<Value> Turn(Complex<Value> z) {
    const double angle = 2 * std::numbers::pi * k / n;
    const float cosine = float(__builtin_cos(angle)), sine = float(__builtin_sin(angle));
    if constexpr (k == 0) {
        return z;
    } else if constexpr (4 * k == n) {
        return {z.im, -z.re};
    } else if constexpr (8 * k == n) {
        return {(z.re + z.im) * cosine, (z.im - z.re) * cosine};
    } else if constexpr (8 * k == 3 * n) {
        return {(z.re - z.im) * cosine, (z.im + z.re) * cosine};
    } else {
        return {z.re * cosine + z.im * sine, z.im * cosine - z.re * sine};
    }
}

template <class Value, size_t count>
struct Points {
    Complex<Value> z[count];
};

// Returns the spectrum of a few points. Transforms the points with even and those with odd indices
// separately, and joins the two spectra by butterflies.
template <class Value>
RVEC_INLINE Points<Value, 1> Transform(Points<Value, 1> point) {
    return point;
}
template <class Value, size_t count, size_t... k>
RVEC_INLINE Points<Value, count> Transform(Points<Value, count> points, std::index_sequence<k...>) {
    using Half = Points<Value, count / 2>;
    const Half even = Transform(Half{{points.z[2 * k]...}});
    const Half odd = Transform(Half{{points.z[2 * k + 1]...}});
    const Half turned{{Turn<k, count>(odd.z[k])...}};
    return {{even.z[k] + turned.z[k]..., even.z[k] - turned.z[k]...}};
}
template <class Value, size_t count>
RVEC_INLINE Points<Value, count> Transform(Points<Value, count> points) {
    return Transform(points, std::make_index_sequence<count / 2>());
}

}  // namespace RVEC_VARIANT::Fft
