#pragma once
#include <cmath>
#include <limits>
#include <type_traits>

#include "vector/dispatch/Variant.h"

// The operations of Vectors.h for other types of elements: doubles, integers and all kinds of
// complex numbers. Hardly any public operation uses them yet. They don't check their arguments, and
// need at least one element.
namespace RVEC_VARIANT {

template <class Number>
struct Complex {
    Number re, im;

    friend Complex operator+(Complex a, Complex b) { return {a.re + b.re, a.im + b.im}; }
    friend Complex operator*(Complex a, Complex b) {
        return {a.re * b.re - a.im * b.im, a.re * b.im + a.im * b.re};
    }
    friend Complex operator*(Number a, Complex b) { return {a * b.re, a * b.im}; }
};

// Rounds to the nearest integer, and halves to the even one. Numbers out of range become the type's smallest
// or largest integer, and NaN becomes 0. The rounding mode of the thread has no effect.
template <class Integer, class Float>
Integer Nearest(Float value) {
    if (std::isnan(value)) return 0;
    if (value >= Float(std::numeric_limits<Integer>::max())) return std::numeric_limits<Integer>::max();
    if (value <= Float(std::numeric_limits<Integer>::min())) return std::numeric_limits<Integer>::min();
    const int64_t whole = int64_t(value);
    const Float rest = std::fabs(value - Float(whole));
    const bool away = rest > Float(0.5) || (rest == Float(0.5) && whole % 2 != 0);
    return Integer(whole + (away ? (value < 0 ? -1 : 1) : 0));
}

// Returns value * 2^-scale, rounded like Nearest. Exact for values below 2^53.
template <class Integer>
Integer Scaled(int64_t value, int32_t scale) {
    return Nearest<Integer>(std::ldexp(double(value), -scale));
}

template <class Element>
void Repeat(Element pattern, Element* dst, int32_t len) {
    for (int32_t i = 0; i < len; ++i)
        dst[i] = pattern;
}

template <class Element>
void Reverse(const Element* src, Element* dst, int32_t len) {
    for (int32_t i = 0; i < len; ++i)
        dst[i] = src[len - 1 - i];
}

template <class Element>
void ReverseInPlace(Element* srcDst, int32_t len) {
    for (int32_t i = 0; i < len / 2; ++i) {
        const Element front = srcDst[i];
        srcDst[i] = srcDst[len - 1 - i];
        srcDst[len - 1 - i] = front;
    }
}

// The smallest integer has no positive counterpart, so it becomes the largest one.
template <class Number>
void Abs(const Number* src, Number* dst, int32_t len) {
    for (int32_t i = 0; i < len; ++i) {
        if constexpr (std::is_integral_v<Number>) {
            const int64_t x = src[i], largest = std::numeric_limits<Number>::max();
            dst[i] = Number(x >= 0 ? x : -x > largest ? largest : -x);
        } else {
            dst[i] = std::fabs(src[i]);
        }
    }
}

template <class Number>
void Square(const Number* src, Number* dst, int32_t len) {
    for (int32_t i = 0; i < len; ++i)
        dst[i] = src[i] * src[i];
}

template <class Integer>
void SquareScaled(const Integer* src, Integer* dst, int32_t len, int32_t scale) {
    for (int32_t i = 0; i < len; ++i)
        dst[i] = Scaled<Integer>(int64_t(src[i]) * src[i], scale);
}

template <class Integer>
void SquareScaled(const Complex<Integer>* src, Complex<Integer>* dst, int32_t len, int32_t scale) {
    for (int32_t i = 0; i < len; ++i) {
        const Complex<int64_t> z{src[i].re, src[i].im}, square = z * z;
        dst[i] = {Scaled<Integer>(square.re, scale), Scaled<Integer>(square.im, scale)};
    }
}

template <class To, class From>
To As(From x) {
    return To(x);
}
template <class To, class From>
Complex<To> As(Complex<From> z) {
    return {To(z.re), To(z.im)};
}

// Dot<double>(...) computes products and sums in double. Complex numbers are not conjugated. If the first
// source is complex, the second one must be complex too.
template <class Sum, class First, class Second>
auto Dot(const First* src1, const Second* src2, int32_t len) {
    auto sum = As<Sum>(src1[0]) * As<Sum>(src2[0]);
    for (int32_t i = 1; i < len; ++i)
        sum = sum + As<Sum>(src1[i]) * As<Sum>(src2[i]);
    return sum;
}

template <class Integer, class First, class Second>
auto DotScaled(const First* src1, const Second* src2, int32_t len, double factor) {
    const auto sum = Dot<double>(src1, src2, len);
    if constexpr (std::is_same_v<decltype(sum), const double>) {
        return Nearest<Integer>(sum * factor);
    } else {
        return Complex<Integer>{Nearest<Integer>(sum.re * factor), Nearest<Integer>(sum.im * factor)};
    }
}

template <class Number>
void MinMax(const Number* src, int32_t len, Number* min, Number* max) {
    Number smallest = src[0], largest = src[0];
    for (int32_t i = 1; i < len; ++i) {
        smallest = smallest < src[i] ? smallest : src[i];
        largest = largest > src[i] ? largest : src[i];
    }
    *min = smallest;
    *max = largest;
}

// Finds the indices at which the minimum and the maximum occur first.
template <class Number>
void MinMaxIndex(const Number* src, int32_t len, int32_t* minIndex, int32_t* maxIndex) {
    *minIndex = *maxIndex = 0;
    for (int32_t i = 1; i < len; ++i) {
        if (src[i] < src[*minIndex]) *minIndex = i;
        if (src[i] > src[*maxIndex]) *maxIndex = i;
    }
}

}  // namespace RVEC_VARIANT
