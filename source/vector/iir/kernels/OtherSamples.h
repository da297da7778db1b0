#pragma once
#include <limits>

#include "vector/core/kernels/OtherElements.h"
#include "vector/iir/RIirState.h"
#include "vector/iir/kernels/Blocks.h"
#include "vector/iir/kernels/Steps.h"

// Filter functions for integer and complex samples, for one sample or a block at a time. No public operation
// uses them yet. They don't check their arguments.
namespace RVEC_VARIANT {

template <class Number>
Complex<Number> operator-(Complex<Number> a, Complex<Number> b) {
    return {a.re - b.re, a.im - b.im};
}

// Converts y * 2^-scaleFactor to an integer, with the rounding mode of the thread. Values out of range become
// the lowest or highest integer, and NaN becomes one of these two.
template <class Integer, class Float>
Integer RIirToInteger(Float y, int32_t scaleFactor, bool nanIsLowest = std::is_same_v<Float, float>) {
    constexpr Integer lowest = std::numeric_limits<Integer>::min(),
                      highest = std::numeric_limits<Integer>::max();
    const Float scaled = std::ldexp(y, -scaleFactor);
    if (std::isnan(scaled)) return nanIsLowest ? lowest : highest;
    if (scaled <= lowest) return lowest;
    if (scaled >= highest) return highest;
    return static_cast<Integer>(_mm_cvtsd_si32(_mm_set_sd(scaled)));
}

template <class Value, class Sample>
Value RIirFromSample(Sample x) {
    if constexpr (requires { x.re; })
        return {static_cast<decltype(Value::re)>(x.re), static_cast<decltype(Value::im)>(x.im)};
    else
        return static_cast<Value>(x);
}

// Pass the further arguments of RIirToInteger for integers, but not for other samples.
template <class Sample, class Value, class... Scale>
Sample RIirToSample(Value y, Scale... scale) {
    if constexpr (requires { y.re; })
        return {RIirToSample<decltype(Sample::re)>(y.re, scale...),
                RIirToSample<decltype(Sample::im)>(y.im, scale...)};
    else if constexpr (sizeof...(Scale) > 0)
        return RIirToInteger<Sample>(y, scale...);
    else
        return static_cast<Sample>(y);
}

// Filters one sample. The taps and the delay line of the state are real or complex, floats or doubles.
// Returns the output before its conversion to a sample.
template <class Sample, class Tap, class... Scale>
Tap RIirOrderStep(const Sample* src, Sample* dst, RIirState<Tap, Tap>* state, Scale... scaleFactor) {
    const Tap y = RIirOrderStep(RIirFromSample<Tap>(*src), state->taps, state->delayLine, state->delayLength);
    *dst = RIirToSample<Sample>(y, scaleFactor...);
    return y;
}
template <class Sample, class Tap, class... Scale>
Tap RIirBiquadStep(const Sample* src, Sample* dst, RIirState<Tap, Tap>* state, Scale... scaleFactor) {
    const Tap y =
        RIirBiquadStep(RIirFromSample<Tap>(*src), state->taps, state->delayLine, state->sectionCount);
    *dst = RIirToSample<Sample>(y, scaleFactor...);
    return y;
}

// Pass one of these to the feedback pass to store its outputs as real or complex integers, or as complex
// floats. The feed-forward pass for real samples also accepts integers.
template <class Sample>
struct RIirToIntegers {
    Sample* out;
    int32_t scaleFactor;
    bool nanIsLowest = false;
    template <class Value>
    void operator()(int64_t k, Value y) const {
        out[k] = RIirToSample<Sample>(y, scaleFactor, nanIsLowest);
    }
    void operator()(int64_t k, Four<double> y) const {
        for (int32_t lane = 0; lane < 4; ++lane)
            (*this)(k + lane, y[lane]);
    }
};
struct RIirToComplexFloat {
    Complex<float>* out;
    void operator()(int64_t k, Complex<double> y) const { out[k] = RIirToSample<Complex<float>>(y); }
};

// The feed-forward pass for complex samples: dst[i] = h0 x[i+N] + ... + hN x[i]. If it converts the samples,
// it also stores the last N of them after the outputs, for the next block.
template <class Number>
void RIirBlockFeedForward(const Complex<Number>* x, Complex<double>* dst, int64_t count,
                          const Complex<double>* taps, int32_t order) {
    constexpr bool converts = !std::is_same_v<Number, double>;
    // Long filters add their products in groups. In all groups but the first, the first two products may be
    // added to each other before they are added to the sum.
    const int32_t group = converts ? order + 1 : reinterpret_cast<uintptr_t>(dst) % 16 == 0 ? 8 : 4;
    for (int64_t i = 0; i < count; ++i) {
        const auto product = [&](int32_t k) {
            return RIirFromSample<Complex<double>>(x[i + order - k]) * taps[k];
        };
        const bool alone = i == count - 1 && count % 2 != 0;
        Complex<double> sum{};
        for (int32_t k = order; k >= 0; --k) {
            const bool startsGroup = k < order && (order - k) % group == 0;
            if (startsGroup && !alone && (k == 1 || (k > 1 && i % 2 == 0))) {
                sum = sum + (product(k) + product(k - 1));
                --k;
            } else {
                sum = sum + product(k);
            }
        }
        dst[i] = sum;
    }
    for (int32_t i = 0; converts && count > 1 && order > 1 && i < order; ++i)
        dst[count + i] = RIirFromSample<Complex<double>>(x[count + i]);
}

// The weights with which a previous output is added to the next two: g_k, and g_1 g_k + g_(k+1).
struct RIirComplexRecursionRow {
    Complex<double> next, afterNext;
};

// The feedback pass for complex outputs, two at a time: y[N+k] = w[k] + g1 y[N+k-1] + ... + gN y[k].
template <class Output>
void RIirBlockFeedback(const Complex<double>* w, Complex<double>* y, int64_t count,
                       const RIirComplexRecursionRow* rows, int32_t order, Output output) {
    const bool aligned =
        !std::is_same_v<Output, RIirNoExtraOutput> || reinterpret_cast<uintptr_t>(y) % 16 == 0;
    int64_t k = 0;
    // What the output j places back adds to the next output (p), and to the one after it (q).
    const auto p = [&](int32_t j) { return y[order + k - j] * rows[j - 1].next; };
    const auto q = [&](int32_t j) { return y[order + k - j] * rows[j - 1].afterNext; };
    for (; k + 2 <= count; k += 2) {
        const Complex<double> w0 = w[k], w1 = w[k + 1], echo = w0 * rows[0].next;
        Complex<double> first{}, second{};
        if (order == 1) {
            first = p(1) + w0;
            second = (q(1) + w1) + echo;
        } else if (order == 2) {
            first = (p(2) + p(1)) + w0;
            second = aligned ? ((q(1) + echo) + q(2)) + w1 : ((q(1) + q(2)) + w1) + echo;
        } else if (order == 4 && aligned) {
            first = p(1) + (((p(4) + w0) + p(3)) + p(2));
            second = q(1) + ((((q(4) + w1) + q(3)) + q(2)) + echo);
        } else {
            int32_t j = order;
            for (; j > 1; j -= 2) {
                first = first + (p(j) + p(j - 1));
                second = (second + q(j - 1)) + q(j);
            }
            if (j == 1) first = first + p(1), second = second + q(1);
            first = first + w0;
            second = (second + w1) + echo;
        }
        output(order + k, y[order + k] = first);
        output(order + k + 1, y[order + k + 1] = second);
    }
    if (k == count) return;
    Complex<double> last{};
    if (order == 2) {
        last = (p(1) + p(2)) + w[k];
    } else if (order == 4 && aligned) {
        last = (((p(4) + p(3)) + w[k]) + p(2)) + p(1);
    } else {
        for (int32_t j = order; j > 0; --j)
            last = last + p(j);
        last = last + w[k];
    }
    output(order + k, y[order + k] = last);
}

}  // namespace RVEC_VARIANT
