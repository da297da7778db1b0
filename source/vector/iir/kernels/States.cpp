#include "vector/dispatch/RVecMemory.h"
#include "vector/iir/kernels/Order2.h"
#include "vector/iir/kernels/State.h"

namespace RVEC_VARIANT {

// Fills the matrix of a recursion of order N with the taps a1 ... aN. Row j, column c contains what
// the output j + 1 places back adds to the output c places ahead. Three more rows do the same for
// the first three of the four inputs. They contain the impulse response of the recursion, shifted by
// one more place in each row.
template <class Tap>
void FillBlockMatrix(const Tap* a, int32_t order, bool biquad, Tap* matrix) {
    const auto at = [&](int32_t row, int32_t column) -> Tap& { return matrix[4 * row + column]; };
    Tap feedback[3] = {};
    for (int32_t row = 0; row < order; ++row) {
        at(row, 0) = -a[row];
        if (row < 3) feedback[row] = -a[row];
    }
    for (int32_t column = 1; column < 4; ++column) {
        for (int32_t row = 0; row < order; ++row) {
            Tap sum = at(row, column - 1) * feedback[0];
            for (int32_t k = 1; k < column; ++k)
                sum = sum + feedback[k] * at(row, column - 1 - k);
            if (row + column < order) sum = sum + at(row + column, 0);
            at(row, column) = sum;
        }
        // For biquads, this is calculated with one rounding less.
        constexpr bool factored = std::is_same_v<Tap, double> || variant != RVecVariantAvx;
        if (factored && biquad && column == 2) at(0, 2) = (at(0, 1) + feedback[1]) * feedback[0];
    }
    for (int32_t row = 0; row < 3; ++row) {
        for (int32_t column = 0; column < 4; ++column) {
            const int32_t age = column - row;
            at(order + row, column) = age < 0 ? 0 : age == 0 ? 1 : at(0, age - 1);
        }
    }
}

// Sets the taps of one section, or of a whole filter of order N, from b0 ... bN, a0 ... aN.
template <class Tap>
void LoadTaps(const Tap* b, int32_t order, bool biquad, Tap* taps, Tap* matrix) {
    const Tap* const a = b + order + 1;
    const Tap scale = 1 / a[0];
    for (int32_t k = 0; k <= order; ++k)
        taps[k] = b[k] * scale;
    for (int32_t k = 1; k <= order; ++k)
        taps[order + k] = a[k] * scale;
    if (!matrix || order == 0) return;
    if constexpr (hasOrder2Matrix<Tap>) {
        if (order == 2 && !biquad) return RIirOrder2MatrixFloat(taps, matrix);
    }
    FillBlockMatrix(taps + order + 1, order, biquad, matrix);
}

template <class Sample, class Tap>
RVecStatus SetTaps(const Tap* taps, RIirState<Sample, Tap>* state) {
    if (!state || !taps) return RVecStatusNullPointer;
    if (!IsUsable(*state)) return RVecStatusWrongContext;
    const bool cascade = state->tag != orderTag<Sample, Tap>;
    const bool biquad = state->tag == biquadTag<Sample, Tap>;
    const int64_t order = cascade ? 2 : state->delayLength;
    const int64_t sections = cascade ? state->sectionCount : 1;

    for (int64_t i = 0; i < sections; ++i) {
        const Tap* const b = taps + i * (2 * order + 2);
        if (b[order + 1] == 0 || (biquad && b[0] == 0)) return RVecStatusDivideByZero;
    }
    for (int64_t i = 0; i < sections; ++i) {
        LoadTaps(taps + i * (2 * order + 2), static_cast<int32_t>(order), biquad,
                 state->taps + i * (2 * order + 1),
                 state->blockMatrix ? state->blockMatrix + i * (4 * order + 12) : nullptr);
    }
    return RVecStatusOk;
}

template <class Sample, class Tap>
RVecStatus CreateBiquad(RIirState<Sample, Tap>** out, const Tap* taps, int32_t sections, const Tap* delay) {
    using State = RIirState<Sample, Tap>;
    if (!taps || !out) return RVecStatusNullPointer;
    if (sections <= 0) return RVecStatusBadSectionCount;

    // The length of every array is a multiple of four, so that all of them are aligned.
    constexpr bool blocks = variant != RVecVariantSse2;
    const int64_t tapsLength = (5 * int64_t{sections} + 3) / 4 * 4;
    const int64_t delayLength = (2 * int64_t{sections} + 3) / 4 * 4;
    const int64_t matrixLength = blocks ? 20 * int64_t{sections} : 0;
    const int64_t blockLength = blocks && !std::is_same_v<Sample, Tap> && sections > 1 ? RIirBlockLength : 0;
    const int64_t bytes =
        sizeof(State) + sizeof(Tap) * (tapsLength + delayLength + matrixLength + blockLength);
    auto* const state = bytes > INT32_MAX ? nullptr : static_cast<State*>(RVecAlloc(bytes));
    if (!state) return RVecStatusNoMemory;

    *state = {};
    state->tag = biquadTag<Sample, Tap>;
    state->variant = variant;
    state->delayLength = 2 * sections;
    state->sectionCount = sections;
    state->ownedByCreate = true;
    state->taps = reinterpret_cast<Tap*>(state + 1);
    state->delayLine = state->taps + tapsLength;
    if (blocks) state->blockMatrix = state->delayLine + delayLength;
    if (blockLength) state->blockBuffer = state->blockMatrix + matrixLength;
    for (int32_t i = 0; i < state->delayLength; ++i)
        state->delayLine[i] = delay ? delay[i] : 0;

    const RVecStatus status = SetTaps(taps, state);
    if (status) RVecFree(state);
    *out = status ? nullptr : state;
    return status;
}

template <class Sample, class Tap>
RVecStatus Free(RIirState<Sample, Tap>* state) {
    if (!state) return RVecStatusNullPointer;
    if (!HasValidTag(*state)) return RVecStatusWrongContext;
    if (state->ownedByCreate) RVecFree(state);
    return RVecStatusOk;
}

RVecStatus RIirCreateBiquadDouble(RIirStateDouble** out, const double* taps, int32_t sections,
                                  const double* delay) {
    return CreateBiquad(out, taps, sections, delay);
}
RVecStatus RIirSetTapsDouble(const double* taps, RIirStateDouble* state) {
    return SetTaps(taps, state);
}
RVecStatus RIirFreeDouble(RIirStateDouble* state) {
    return Free(state);
}

RVecStatus RIirCreateBiquadFloatInDouble(RIirStateFloatInDouble** out, const double* taps, int32_t sections,
                                         const double* delay) {
    return CreateBiquad(out, taps, sections, delay);
}
RVecStatus RIirSetTapsFloatInDouble(const double* taps, RIirStateFloatInDouble* state) {
    return SetTaps(taps, state);
}
RVecStatus RIirFreeFloatInDouble(RIirStateFloatInDouble* state) {
    return Free(state);
}

RVecStatus RIirCreateBiquadFloat(RIirStateFloat** out, const float* taps, int32_t sections,
                                 const float* delay) {
    return CreateBiquad(out, taps, sections, delay);
}
RVecStatus RIirSetTapsFloat(const float* taps, RIirStateFloat* state) {
    return SetTaps(taps, state);
}
RVecStatus RIirFreeFloat(RIirStateFloat* state) {
    return Free(state);
}

}  // namespace RVEC_VARIANT
