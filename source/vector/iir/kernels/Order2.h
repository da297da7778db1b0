#pragma once
// Float filters of order 2 in the Avx variant. They calculate eight outputs at a time, directly from ten
// inputs and the two outputs before them.
#include "vector/iir/kernels/Four.h"
#include "vector/iir/kernels/State.h"
#include "vector/iir/kernels/Steps.h"

namespace RVEC_VARIANT {

template <class Tap>
inline constexpr bool hasOrder2Matrix = false;
template <>
inline constexpr bool hasOrder2Matrix<float> = variant == RVecVariantAvx;

// Each row of the matrix contains what one of the inputs x[-2] ... x[7] or of the outputs y[-2] and y[-1]
// adds to the outputs y[0] ... y[7]. The last three of the 15 rows are not used.
inline void RIirOrder2MatrixFloat(const float* taps, float* matrix) {
    const float b0 = taps[0], b1 = taps[1], b2 = taps[2], a1 = taps[3], a2 = taps[4];
    const auto at = [&](int32_t row, int32_t column) -> float& { return matrix[8 * row + column]; };
    for (int32_t i = 0; i < 15 * 8; ++i)
        matrix[i] = 0;
    for (int32_t column = 0; column < 8; ++column) {
        at(column, column) = b2;
        at(column + 1, column) = b1;
        at(column + 2, column) = b0;
    }
    at(10, 0) = -a2;
    at(11, 0) = -a1;
    at(11, 1) = -a2;
    for (int32_t row = 0; row < 12; ++row) {
        at(row, 1) += -a1 * at(row, 0);
        for (int32_t column = 2; column < 8; ++column) {
            const float direct = at(row, column);
            const float first = -a1 * at(row, column - 1), second = a2 * at(row, column - 2);
            at(row, column) = row < 8 ? direct + (first - second) : (first + direct) - second;
        }
    }
}

// Filters src[2] ... src[count + 1] into y[0] ... y[count - 1]. y[-2] and y[-1] must contain earlier outputs.
inline void RIirBlockOrder2Float(const float* src, float* y, int32_t count, const float* matrix,
                                 const float* taps) {
    int32_t k = 0;
    for (; k + 8 <= count; k += 8) {
        Four<float> halves[2];
        for (int32_t half = 0; half < 2; ++half) {
            const auto weighted = [&](int32_t row, float x) {
                return Four<float>(matrix + 8 * row + 4 * half) * Four<float>(x);
            };
            const auto p = [&](int32_t row) { return weighted(row, src[k + row]); };
            halves[half] = (((p(0) + p(1)) + (p(2) + p(3))) + ((p(4) + p(5)) + (p(6) + p(7)))) +
                           ((weighted(10, y[k - 2]) + weighted(11, y[k - 1])) + (p(8) + p(9)));
        }
        halves[0].Store(y + k);
        halves[1].Store(y + k + 4);
    }
    for (; k < count; ++k) {
        const float inputs = (taps[2] * src[k] + taps[1] * src[k + 1]) + taps[0] * src[k + 2];
        y[k] = (inputs - taps[3] * y[k - 1]) - taps[4] * y[k - 2];
    }
}

// Filters a block of n > 2 samples.
inline void FilterOrder2Block(const RIirStateFloat& state, const float* src, float* dst, int32_t n) {
    const float* const taps = state.taps;
    float* const z = state.delayLine;
    float* const y = src == dst ? state.workBuffer : dst;
    for (int32_t i = 0; i < 2; ++i)
        y[i] = RIirOrderStep(src[i], taps, z, 2);
    RIirBlockOrder2Float(src, y + 2, n - 2, state.blockMatrix, taps);
    z[0] = ((taps[2] * src[n - 2] + taps[1] * src[n - 1]) - taps[4] * y[n - 2]) - taps[3] * y[n - 1];
    z[1] = taps[2] * src[n - 1] - taps[4] * y[n - 1];
    for (int32_t i = 0; y != dst && i < n; ++i)
        dst[i] = y[i];
}

}  // namespace RVEC_VARIANT
