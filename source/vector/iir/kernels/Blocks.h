#pragma once
// Filters a whole block in two passes. The feed-forward pass weights the inputs, for which
// no output has to be known:
//
//     w[k] = b0 x[k+N] + b1 x[k+N-1] + ... + bN x[k]
//
// The feedback pass adds the previous outputs, of which the first N are known at the start:
//
//     y[N+k] = w[k] - a1 y[N+k-1] - ... - aN y[k]
//
// It calculates four outputs at a time, from the N outputs before them and their own four w. The
// weights for this are calculated when the taps are set. So the processor waits for a previous result
// once instead of four times.
//
// The order of the additions determines the last bits of a result. The orders used here are
// specific to this library.
#include <type_traits>

#include "vector/iir/kernels/Four.h"

namespace RVEC_VARIANT {

// Returns how many second-order sums of doubles use the order p2 + (p0 + p1), which comes in groups of eight.
template <class Tap, class Sample>
int64_t SumsOfEight(const Sample* x, int64_t count) {
    if (std::is_same_v<Tap, float>) return 0;
    if (std::is_same_v<Sample, double> && reinterpret_cast<uintptr_t>(x) % 16 != 0) return 0;
    return count / 8 * 8;
}

template <class Sample, class Tap>
void RIirBlockFeedForward(const Sample* x, Tap* __restrict w, int64_t count, const Tap* taps, int32_t order) {
    // Tap k times the sample that it weights in output i.
    const auto product = [&](int32_t k, int64_t i) { return taps[k] * static_cast<Tap>(x[i + order - k]); };
    constexpr bool doubles = std::is_same_v<Tap, double>;
    const bool aligned = !std::is_same_v<Sample, double> || reinterpret_cast<uintptr_t>(x) % 16 == 0;
    int64_t i = 0;

    switch (order) {
        case 0:
            for (; i < count; ++i)
                w[i] = product(0, i);
            return;
        case 1:
            for (; i < count; ++i)
                w[i] = product(1, i) + product(0, i);
            return;
        case 2:
            for (const int64_t eights = SumsOfEight<Tap>(x, count); i < eights; ++i)
                w[i] = product(2, i) + (product(0, i) + product(1, i));
            for (; i < count; ++i)
                w[i] = (product(2, i) + product(1, i)) + product(0, i);
            return;
        case 3:
            for (; i < count; ++i)
                w[i] = (product(3, i) + product(2, i)) + (product(0, i) + product(1, i));
            return;
    }

    for (; i < count / 4 * 4; ++i) {
        const bool firstPair = doubles && i % 4 < 2;
        Tap sum = 0;
        int32_t k = order;
        for (; k >= 3; k -= 4) {
            const Tap newer = product(k - 2, i) + product(k - 3, i);
            if (!firstPair)
                sum = sum + ((product(k, i) + product(k - 1, i)) + newer);
            else if (aligned)
                sum = ((sum + product(k, i)) + product(k - 1, i)) + newer;
            else
                sum = (sum + (product(k, i) + product(k - 1, i))) + newer;
        }
        if (k == 0)
            sum = sum + product(0, i);
        else if (k == 1)
            sum = sum + (product(1, i) + product(0, i));
        else if (k == 2 && doubles)
            sum = sum + ((product(2, i) + product(1, i)) + product(0, i));
        else if (k == 2)
            sum = (sum + product(0, i)) + (product(2, i) + product(1, i));
        w[i] = sum;
    }
    for (; i < count; ++i) {
        Tap sum = 0;
        for (int32_t k = order; k >= 0; --k)
            sum = sum + product(k, i);
        w[i] = sum;
    }
}

// Calculates four outputs of a double filter. past(j) returns what the output j + 1 places before them adds
// to each of them. `impulse` contains the rows of the matrix that weight the first three of their inputs w.
template <class Past>
Four<double> RIirNextFour(int32_t order, Past past, const Four<double>* impulse, Four<double> w) {
    const __m128d w0 = _mm_set1_pd(w[0]), w1 = _mm_set1_pd(w[1]), w2 = _mm_set1_pd(w[2]);
    const __m128d zero = _mm_setzero_pd();
    const Four<double> inputs(
        impulse[0].low * w0 + _mm_move_sd(w.low, zero),
        (impulse[1].high * w1 + impulse[0].high * w0) + (impulse[2].high * w2 + _mm_move_sd(w.high, zero)));
    switch (order) {
        case 1:
            return past(0) + inputs;
        case 2:
            return (past(0) + past(1)) + inputs;
        case 3:
            return (past(1) + (past(0) + past(2))) + inputs;
        case 4:
            return ((past(3) + past(2)) + (past(1) + past(0))) + inputs;
    }
    Four<double> sum(0.0);
    int32_t j = order - 1;
    for (; j > 3; j -= 4)
        sum = (sum + (past(j) + past(j - 1))) + (past(j - 2) + past(j - 3));
    switch (j) {
        case 0:
            return (sum + past(0)) + inputs;
        case 1:
            return (sum + (past(1) + past(0))) + inputs;
        case 2:
            return (sum + ((past(0) + past(1)) + past(2))) + inputs;
        default:
            return ((sum + ((past(1) + past(2)) + past(3))) + past(0)) + inputs;
    }
}

// The same for float filters.
template <class Past>
Four<float> RIirNextFour(int32_t order, Past past, const Four<float>* impulse, Four<float> w) {
    const Four<float> w0 = impulse[0] * Four<float>(w[0]);
    const Four<float> w1 = impulse[1] * Four<float>(w[1]);
    const Four<float> w2 = impulse[2] * Four<float>(w[2]);
    const Four<float> w3(_mm_set_ps(w[3], 0, 0, 0));
    switch (order) {
        case 1:
            return (past(0) + w0) + ((w1 + w2) + w3);
        case 2:
            return (past(1) + past(0)) + ((w0 + w1) + (w2 + w3));
        case 3:
            return ((past(2) + past(1)) + w3) + ((past(0) + w0) + (w1 + w2));
        case 4:
            return ((past(3) + past(2)) + (past(1) + past(0))) + ((w0 + w1) + (w2 + w3));
    }
    Four<float> sum(0.0f);
    int32_t j = order - 1;
    for (; j > 3; j -= 4)
        sum = sum + ((past(j) + past(j - 1)) + (past(j - 2) + past(j - 3)));
    switch (j) {
        case 0:
            return sum + (((past(0) + w0) + w3) + (w1 + w2));
        case 1:
            return sum + ((past(1) + past(0)) + ((w0 + w1) + (w2 + w3)));
        case 2:
            return (sum + w3) + ((w1 + w2) + ((past(2) + past(1)) + (past(0) + w0)));
        default:
            return sum + (((past(3) + past(2)) + (past(1) + past(0))) + ((w0 + w1) + (w2 + w3)));
    }
}

// Calculates a single output from its input w.
template <bool inputFirst, class Tap, class Past>
Tap RIirNextOne(int32_t order, Past past, Tap w) {
    switch (order) {
        case 1:
            return past(0) + w;
        case 2:
            return inputFirst ? (w + past(1)) + past(0) : (past(0) + w) + past(1);
        case 3:
            return (past(0) + past(1)) + (w + past(2));
        case 4:
            return (past(0) + past(1)) + ((past(2) + past(3)) + w);
    }
    Tap sum = 0;
    for (int32_t j = order - 1; j >= 0; --j)
        sum = sum + past(j);
    return sum + w;
}

// These define where the outputs are stored in addition to y.
struct RIirNoExtraOutput {
    template <class Outputs>
    void operator()(int64_t, Outputs) const {}
};

struct RIirToFloat {
    float* out;
    void operator()(int64_t k, double y) const { out[k] = static_cast<float>(y); }
    void operator()(int64_t k, Four<double> y) const { y.Store(out + k); }
};

// For orders 1 to 4, `fixedOrder` is the order, and the previous outputs are kept in registers. For all
// others it is 0, and the previous outputs are read from y.
template <int32_t fixedOrder, bool inputFirst, class Tap, class Output>
void RIirFeedback(const Tap* w, Tap* y, int64_t count, const Tap* matrix, int32_t order, Output output) {
    using Outputs = Four<Tap>;
    constexpr bool keepAll = !fixedOrder || std::is_same_v<Output, RIirNoExtraOutput>;
    const Tap* const rest = matrix + 4 * order;
    const Outputs impulse[] = {Outputs(rest), Outputs(rest + 4), Outputs(rest + 8)};
    Outputs rows[fixedOrder + 1], past[fixedOrder + 1];
    for (int32_t j = 0; j < fixedOrder; ++j) {
        rows[j] = Outputs(matrix + 4 * j);
        past[j] = Outputs(y[fixedOrder - 1 - j]);
    }

    y += order;
    int64_t k = 0;
    for (; k + 4 <= count; k += 4) {
        const auto weighted = [&](int32_t j) {
            if constexpr (fixedOrder)
                return rows[j] * past[j];
            else
                return Outputs(matrix + 4 * j) * Outputs(y[k - 1 - j]);
        };
        const Outputs next = RIirNextFour(fixedOrder ? fixedOrder : order, weighted, impulse, Outputs(w + k));
        output(order + k, next);
        if constexpr (keepAll) next.Store(y + k);
        for (int32_t j = 0; j < fixedOrder; ++j)
            past[j] = Outputs(next[3 - j]);
    }
    if (!keepAll && k > 0) {
        for (int32_t j = 0; j < fixedOrder; ++j)
            y[k - 1 - j] = past[j][0];
    }
    for (; k < count; ++k) {
        const auto weighted = [&](int32_t j) { return matrix[4 * j] * y[k - 1 - j]; };
        y[k] = RIirNextOne<inputFirst>(fixedOrder ? fixedOrder : order, weighted, w[k]);
        output(order + k, y[k]);
    }
}

// If the outputs are also stored elsewhere, y may contain only the last N of them afterwards. `inputFirst`
// selects the order of additions in single outputs of order 2. Filters that calculate in float set it.
template <bool inputFirst, class Tap, class Output>
void RIirBlockFeedback(const Tap* w, Tap* y, int64_t count, const Tap* matrix, int32_t order, Output output) {
    switch (order) {
        case 1:
            return RIirFeedback<1, inputFirst>(w, y, count, matrix, order, output);
        case 2:
            return RIirFeedback<2, inputFirst>(w, y, count, matrix, order, output);
        case 3:
            return RIirFeedback<3, inputFirst>(w, y, count, matrix, order, output);
        case 4:
            return RIirFeedback<4, inputFirst>(w, y, count, matrix, order, output);
    }
    RIirFeedback<0, inputFirst>(w, y, count, matrix, order, output);
}

}  // namespace RVEC_VARIANT
