#include "vector/iir/kernels/Blocks.h"
#include "vector/iir/kernels/Order2.h"
#include "vector/iir/kernels/State.h"
#include "vector/iir/kernels/Steps.h"

namespace RVEC_VARIANT {

// Filters a block of n > 4 samples with one section of a cascade. Combines the two
// passes of Blocks.h. y may be x.
// Different types of filters add their terms in different orders, which only affects the last bits.
template <class Sample, class Tap, class Input, class Output>
void FilterSection(const RIirState<Sample, Tap>& state, int32_t section, const Input* x, Output* y,
                   int32_t n) {
    using Values = Four<Tap>;
    constexpr bool olderInputFirst =
        std::is_same_v<Tap, float> ? variant == RVecVariantAvx : !std::is_same_v<Sample, Input>;
    constexpr bool olderOutputFirst = std::is_same_v<Sample, Tap>;
    const Tap* const taps = state.taps + 5 * int64_t{section};
    const Tap* const matrix = state.blockMatrix + 20 * int64_t{section};
    Tap* const z = state.delayLine + 2 * int64_t{section};
    const Tap b0 = taps[0], b1 = taps[1], b2 = taps[2], a1 = taps[3], a2 = taps[4];

    // x1 and y1 are the last input and output, x2 and y2 those before them.
    Tap x2 = x[0], x1 = x[1];
    Values lastInputs = Values::TwoBefore(Values(x), Values(x));  // ends with x2 and x1
    Tap y2 = b0 * x2 + z[0];
    Tap y1 = z[1] - a1 * y2;
    y1 = olderInputFirst ? (y1 + b1 * x2) + b0 * x1 : (y1 + b0 * x1) + b1 * x2;
    y[0] = static_cast<Output>(y2);
    y[1] = static_cast<Output>(y1);

    const Values vectorB0(b0), vectorB1(b1), vectorB2(b2);
    const Values rows[] = {Values(matrix), Values(matrix + 4)};
    const Values impulse[] = {Values(matrix + 8), Values(matrix + 12), Values(matrix + 16)};
    Values lastOutputs[] = {Values(y1), Values(y2)};
    const int64_t eights = SumsOfEight<Tap>(x, n - 2) + 2;
    int32_t i = 2;
    for (; i + 4 <= n; i += 4) {
        const Values inputs(x + i);
        const Values p0 = vectorB0 * inputs;
        const Values p1 = vectorB1 * Values::OneBefore(lastInputs, inputs);
        const Values p2 = vectorB2 * Values::TwoBefore(lastInputs, inputs);
        const Values outputs = RIirNextFour(
            2, [&](int32_t j) { return rows[j] * lastOutputs[j]; }, impulse,
            i < eights ? p2 + (p0 + p1) : (p2 + p1) + p0);
        outputs.Store(y + i);
        lastInputs = inputs;
        lastOutputs[0] = Values(outputs[3]);
        lastOutputs[1] = Values(outputs[2]);
    }
    x2 = lastInputs[2], x1 = lastInputs[3];
    y2 = lastOutputs[1][0], y1 = lastOutputs[0][0];
    for (; i < n; ++i) {
        const Tap x0 = x[i];
        const Tap w = (b2 * x2 + b1 * x1) + b0 * x0;
        const Tap y0 = olderOutputFirst ? (w - a2 * y2) - a1 * y1 : (w - a1 * y1) - a2 * y2;
        y[i] = static_cast<Output>(y0);
        x2 = x1, x1 = x0;
        y2 = y1, y1 = y0;
    }

    z[0] = (b2 * x2 + b1 * x1) - (a2 * y2 + a1 * y1);
    z[1] = b2 * x1 - a2 * y1;
}

template <class Sample, class Tap>
void FilterCascade(const RIirState<Sample, Tap>& state, const Sample* src, Sample* dst, int32_t n) {
    const int32_t sections = state.sectionCount;
    if (variant == RVecVariantSse2 || n <= 4 * int64_t{sections}) {
        for (int32_t i = 0; i < n; ++i)
            dst[i] = static_cast<Sample>(RIirBiquadStep<Tap>(src[i], state.taps, state.delayLine, sections));
        return;
    }
    if (sections == 1) return FilterSection(state, 0, src, dst, n);
    // If a cascade for floats calculates in double, nothing is rounded to float between its sections.
    Tap* between;
    if constexpr (std::is_same_v<Sample, Tap>)
        between = dst;
    else
        between = state.blockBuffer;
    FilterSection(state, 0, src, between, n);
    for (int32_t i = 1; i < sections - 1; ++i)
        FilterSection(state, i, between, between, n);
    FilterSection(state, sections - 1, between, dst, n);
}

// A filter of order 0 is only a gain. A gain of 0 gives silence even for NaN, unlike a product.
template <class Sample>
void RVecMulConst(const Sample* src, Sample gain, Sample* dst, int32_t n) {
    for (int32_t i = 0; i < n; ++i)
        dst[i] = gain == 1 ? src[i] : gain == 0 ? 0 : src[i] * gain;
}

template <class Sample, class Tap>
void FilterOrderInSteps(const RIirState<Sample, Tap>& state, const Sample* src, Sample* dst, int32_t n) {
    const int32_t order = state.delayLength;
    int32_t i = 0;
    if (variant == RVecVariantSse2 && order > 1) {
        for (; i + 2 <= n; i += 2) {
            Tap pair[] = {src[i], src[i + 1]};
            RIirOrderTwoSteps(pair, state.taps, state.delayLine, order);
            dst[i] = static_cast<Sample>(pair[0]);
            dst[i + 1] = static_cast<Sample>(pair[1]);
        }
    }
    for (; i < n; ++i)
        dst[i] = static_cast<Sample>(RIirOrderStep<Tap>(src[i], state.taps, state.delayLine, order));
}

// Filters a block of n > 4 N samples. y may be src.
template <class Sample, class Tap, class Output>
void FilterOrderBlock(const RIirState<Sample, Tap>& state, const Sample* src, Tap* y, int32_t n,
                      Output output) {
    const int32_t order = state.delayLength;
    const Tap* const b = state.taps;
    const Tap* const a = state.taps + order;  // a[0] does not exist
    Tap* const z = state.delayLine;

    RIirBlockFeedForward(src, state.workBuffer, n - order, b, order);
    for (int32_t i = 0; i < order; ++i)
        output(i, y[i] = RIirOrderStep<Tap>(src[i], b, z, order));

    // The delay line after the block is calculated from the last inputs and the last outputs. The inputs come
    // first, because the outputs may overwrite them.
    for (int32_t i = 0; i < order; ++i) {
        z[i] = 0;
        for (int32_t k = order; k > i; --k)
            z[i] += b[k] * src[n + i - k];
    }
    RIirBlockFeedback<std::is_same_v<Tap, float>>(state.workBuffer, y, n - order, state.blockMatrix, order,
                                                  output);
    for (int32_t i = 0; i < order; ++i) {
        for (int32_t k = order; k > i; --k)
            z[i] -= a[k] * y[n + i - k];
    }
}

template <class Sample, class Tap>
void FilterOrder(const RIirState<Sample, Tap>& state, const Sample* src, Sample* dst, int32_t n) {
    const int64_t order = state.delayLength;
    if constexpr (hasOrder2Matrix<Tap>) {
        if (order == 2 && n > 2) return FilterOrder2Block(state, src, dst, n);
    }
    if (variant == RVecVariantSse2 || (order > 0 && n <= 4 * order))
        FilterOrderInSteps(state, src, dst, n);
    else if (order <= 0)
        RVecMulConst(src, static_cast<Sample>(state.taps[0]), dst, n);
    else if constexpr (std::is_same_v<Sample, Tap>)
        FilterOrderBlock(state, src, dst, n, RIirNoExtraOutput());
    else
        FilterOrderBlock(state, src, state.blockBuffer, n, RIirToFloat{dst});
}

// Direct form I: every section remembers its last two inputs and outputs.
void RIirBiquadDf1CascadeFloat(const RIirStateFloat& state, const float* src, float* dst, int32_t n) {
    for (int64_t section = 0; section < state.sectionCount; ++section, src = dst) {
        const float* const taps = state.taps + 5 * section;
        float* const past = state.delayLine + 4 * section;
        const float b0 = taps[0], b1 = taps[1], b2 = taps[2], a1 = taps[3], a2 = taps[4];
        float x2 = past[0], x1 = past[1], y2 = past[2], y1 = past[3];
        for (int32_t i = 0; i < n; ++i) {
            const float x = src[i];
            const float y = variant == RVecVariantAvx ? (((b0 * x + b1 * x1) + b2 * x2) - a1 * y1) - a2 * y2
                                                      : (((b1 * x1 + b2 * x2) - a1 * y1) - a2 * y2) + b0 * x;
            dst[i] = y;
            x2 = x1, x1 = x;
            y2 = y1, y1 = y;
        }
        past[0] = x2, past[1] = x1, past[2] = y2, past[3] = y1;
    }
}

template <class Sample, class Tap>
RVecStatus Filter(const Sample* src, Sample* dst, int32_t len, const RIirState<Sample, Tap>* state) {
    if (!state) return RVecStatusNullPointer;
    if (const RVecStatus bad = Check(len, src, dst)) return bad;
    if (!IsUsable(*state)) return RVecStatusWrongContext;

    const int32_t blockLength = variant == RVecVariantSse2 ? len : RIirBlockLength;
    for (int32_t n = 0; len > 0; len -= n, src += n, dst += n) {
        n = len < blockLength ? len : blockLength;
        if (state->tag == biquadTag<Sample, Tap>)
            FilterCascade(*state, src, dst, n);
        else if (state->tag == orderTag<Sample, Tap>)
            FilterOrder(*state, src, dst, n);
        else if constexpr (std::is_same_v<Tap, float>)
            RIirBiquadDf1CascadeFloat(*state, src, dst, n);
    }
    return RVecStatusOk;
}

RVecStatus RIirFilterDouble(const double* src, double* dst, int32_t len, RIirStateDouble* state) {
    return Filter(src, dst, len, state);
}
RVecStatus RIirFilterFloatInDouble(const float* src, float* dst, int32_t len, RIirStateFloatInDouble* state) {
    return Filter(src, dst, len, state);
}
RVecStatus RIirFilterFloat(const float* src, float* dst, int32_t len, RIirStateFloat* state) {
    return Filter(src, dst, len, state);
}

}  // namespace RVEC_VARIANT
