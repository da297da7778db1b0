#pragma once
#include <cmath>
#include <limits>
#include <type_traits>

#include "vector/dispatch/Variant.h"

// What Vectors.h offers, for elements of other types: doubles, integers and complex numbers of any kind.
// Hardly any operation needs these yet. They check nothing and expect at least one element.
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

// The nearest integer, the even one of two; what lies beyond the type's range becomes its bound, and NaN 0.
// The rounding mode of the thread plays no part.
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

// An integer times 2^-scale, as Nearest. Exact for values below 2^53.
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

// The smallest integer has no counterpart: it becomes the largest.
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

// Dot<double>(...): products and sums in double; of complex numbers without conjugation. The first source is
// real or complex, the second too when the first is.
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

// The first places of the two extremes.
template <class Number>
void MinMaxIndex(const Number* src, int32_t len, int32_t* minIndex, int32_t* maxIndex) {
    *minIndex = *maxIndex = 0;
    for (int32_t i = 1; i < len; ++i) {
        if (src[i] < src[*minIndex]) *minIndex = i;
        if (src[i] > src[*maxIndex]) *maxIndex = i;
    }
}

}  // namespace RVEC_VARIANT
