#include "effect/REchoStages.h"

#include <immintrin.h>

#include <algorithm>

#include "vector/dispatch/FourDoubles.h"

namespace RVEC_VARIANT {
namespace {

// A table of 0, 1, 2... as floats, because processors before AVX2 can't add eight integers at once.
struct FrameNumbers {
    constexpr FrameNumbers() {
        for (int32_t i = 0; i < RMaximalRun; ++i)
            numbers[i] = static_cast<float>(i);
    }
    alignas(32) float numbers[RMaximalRun]{};
};
constexpr FrameNumbers frames;

[[gnu::always_inline]] inline float At(const RRamp& ramp, int32_t frame) {
    return ramp.start + frames.numbers[frame] * ramp.step;
}

// Which signals cross over between left and right: none, only the echoes that are heard, or all. The fewer,
// the less there is to compute.
enum class Crossing { None, Outputs, All };

template <Crossing crossing, bool isAdding>
void Pass(const REchoWeights& from, const REchoWeights& deltas, RRamp fade, const REchoSignals& signals,
          int32_t count) {
    for (int32_t channel = 0; channel < signals.channelCount; ++channel) {
        const int32_t side = signals.channelCount == 2 ? channel : 0;
        const auto get = [&](RStereoMatrix REchoWeights::*field, int32_t index) {
            return [start = (from.*field)[index], delta = (deltas.*field)[index]](float position) {
                return start + position * delta;
            };
        };
        const auto source = get(&REchoWeights::source, side), echo = get(&REchoWeights::echo, side);
        const auto otherSource = get(&REchoWeights::source, 2 + side);
        const auto otherEcho = get(&REchoWeights::echo, 2 + side);
        const auto outputGain = get(&REchoWeights::output, side);
        const auto otherOutputGain = get(&REchoWeights::output, 2 + side);

        const int32_t neighbour = crossing == Crossing::None ? channel : 1 - channel;
        const float *const sources = signals.sources[channel], *const echoes = signals.echoes[channel];
        const float* const otherSources = signals.sources[neighbour];
        const float* const otherEchoes = signals.echoes[neighbour];
        float *const line = signals.lines[channel], *const output = signals.outputs[channel];
#pragma GCC ivdep
        for (int32_t i = 0; i < count; ++i) {
            const float position = At(fade, i);
            float in = source(position) * sources[i] + echo(position) * echoes[i];
            float out = outputGain(position) * echoes[i];
            if constexpr (crossing == Crossing::All)
                in += otherSource(position) * otherSources[i] + otherEcho(position) * otherEchoes[i];
            if constexpr (crossing != Crossing::None) out += otherOutputGain(position) * otherEchoes[i];
            line[i] = in;
            output[i] = isAdding ? output[i] + out : out;
        }
    }
}

using FourFloats = __m128;

[[gnu::always_inline]] inline FourDoubles Widen(FourFloats x) {
#ifdef __AVX__
    return _mm256_cvtps_pd(x);
#else
    return SideBySide(_mm_cvtps_pd(x), _mm_cvtps_pd(_mm_movehl_ps(x, x)));
#endif
}

[[gnu::always_inline]] inline FourFloats Narrow(FourDoubles x) {
#ifdef __AVX__
    return _mm256_cvtpd_ps(x);
#else
    return _mm_movelh_ps(_mm_cvtpd_ps(First(x)), _mm_cvtpd_ps(Second(x)));
#endif
}

// Clears the memory of a filter once it has decayed to silence, because denormal numbers are slow to compute
// with, and also if its values have become absurdly large.
[[gnu::always_inline]] inline RBiquadMemory<TwoDoubles> DropSilence(TwoDoubles w1, TwoDoubles w2,
                                                                    TwoDoubles w3) {
    const TwoDoubles size = w1 * w1 + w2 * w2;
    const auto isSound = (size > 1e-200) & (size < 1e50);
    return {isSound ? w1 : TwoDoubles{}, isSound ? w2 : TwoDoubles{}, isSound ? w3 : TwoDoubles{}};
}

// A low-pass or high-pass like RVectorIIRFilter, but its gain is applied to the output. So b0 and b2 are 1.
struct Section {
    [[gnu::always_inline]] explicit Section(RFilterRow& row) {
        const RAudioFilters::Filter& design = row.filters[0].GetDesign();
        const auto &left = row.filters[0].GetMemory(), &right = row.filters[1].GetMemory();
        negA1 = design.negA1;
        negA2 = design.negA2;
        gain = design.b0;
        b1 = design.b1 / gain;
        w1 = SideBySide(left.w1, right.w1);
        w2 = SideBySide(left.w2, right.w2);
        w3 = SideBySide(left.w3, right.w3);
    }
    [[gnu::always_inline]] void Store(RFilterRow& row) const {
        row.filters[0].GetMemory() = DropSilence(First(w1), First(w2), First(w3));
        row.filters[1].GetMemory() = DropSilence(Second(w1), Second(w2), Second(w3));
    }

    [[gnu::always_inline]] FourDoubles Tick(FourDoubles x) {
        const FourDoubles w = (x + negA2 * w2) + negA1 * w1;
        const FourDoubles y = (w + w2) + b1 * w1;
        w3 = w2;
        w2 = w1;
        w1 = w;
        return y;
    }

    double gain;
    double negA1, negA2, b1;
    FourDoubles w1, w2, w3;
};

template <int32_t rowCount>
void Run(RFilterRow* const* rows, float* const* signals, float limit, int32_t count) {
    Section first(*rows[0]);
    Section second(*rows[rowCount - 1]);
    const auto gain = static_cast<float>(second.gain);
    const FourFloats highest = _mm_set1_ps(limit);
    const auto tick = [&](FourFloats & frame) __attribute__((always_inline)) {
        FourDoubles x = first.Tick(Widen(frame));
        if constexpr (rowCount > 1) x = second.Tick(first.gain * x);
        frame = _mm_max_ps(_mm_min_ps(gain * Narrow(x), highest), -highest);
    };
    float *const a = signals[0], *const b = signals[1], *const c = signals[2], *const d = signals[3];
    int32_t i = 0;
    for (; i + 4 <= count; i += 4) {
        FourFloats x[] = {_mm_loadu_ps(a + i), _mm_loadu_ps(b + i), _mm_loadu_ps(c + i), _mm_loadu_ps(d + i)};
        _MM_TRANSPOSE4_PS(x[0], x[1], x[2], x[3]);
        for (FourFloats& frame : x)
            tick(frame);
        _MM_TRANSPOSE4_PS(x[0], x[1], x[2], x[3]);
        _mm_storeu_ps(a + i, x[0]);
        _mm_storeu_ps(b + i, x[1]);
        _mm_storeu_ps(c + i, x[2]);
        _mm_storeu_ps(d + i, x[3]);
    }
    for (; i < count; ++i) {
        FourFloats frame{a[i], b[i], c[i], d[i]};
        tick(frame);
        a[i] = frame[0];
        b[i] = frame[1];
        c[i] = frame[2];
        d[i] = frame[3];
    }
    first.Store(*rows[0]);
    if constexpr (rowCount > 1) second.Store(*rows[1]);
}

}  // namespace

void RMixEchoes(const REchoWeights& from, const REchoWeights& to, RRamp fade, const REchoSignals& signals,
                int32_t count) {
    const REchoWeights& start = fade.step == 0 ? to : from;
    REchoWeights deltas;
    for (RStereoMatrix REchoWeights::*const field :
         {&REchoWeights::source, &REchoWeights::echo, &REchoWeights::output})
        deltas.*field = to.*field - start.*field;
    const auto crosses = [&](RStereoMatrix REchoWeights::*field) {
        const RStereoMatrix first = start.*field, last = to.*field;
        return first[2] != 0 || first[3] != 0 || last[2] != 0 || last[3] != 0;
    };
    const bool isStereo = signals.channelCount == 2;
    const auto pass = [&]<bool isAdding>() {
        if (isStereo && (crosses(&REchoWeights::source) || crosses(&REchoWeights::echo)))
            return Pass<Crossing::All, isAdding>;
        const bool crossesOutputs = isStereo && crosses(&REchoWeights::output);
        return crossesOutputs ? Pass<Crossing::Outputs, isAdding> : Pass<Crossing::None, isAdding>;
    };
    (signals.isAdding ? pass.template operator()<true>() : pass.template operator()<false>())(
        start, deltas, fade, signals, count);
}

void RCrossfade(RRamp fade, const float* other, float* signal, int32_t count) {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i) {
        const float position = At(fade, i);
        signal[i] = (1 - position) * signal[i] + position * other[i];
    }
}

void RFilterSignals(RFilterRow* const* rows, int32_t rowCount, float* const* signals, float limit,
                    int32_t count) {
    (rowCount > 1 ? Run<2> : Run<1>)(rows, signals, limit, count);
}

void RClip(const float* signal, float evenHarmonics, float* clipped, int32_t count) {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i) {
        const float x = std::max(-1.0f, std::min(1.0f, signal[i]));
        const float x2 = x * x;
        const float x4 = x2 * x2;
        // This approximation of the curve is accurate to 4e-8.
        const float above = x * ((40.79574427f + 48.02946017f * x2) + 7.33758628f * x4);
        const float below = (12.93727962f + 57.79313092f * x2) + (24.43238436f + x2) * x4;
        const float bent = above / below;
        const float change = bent - signal[i];
        // Without the limit of 1, the square would make loud sound grow with each echo.
        clipped[i] = bent + evenHarmonics * std::min(1.0f, change * change);
    }
}

void RMixClipped(RRamp amount, float meanSpeed, const float* clipped, RDCBlockerState& mean, float* signal,
                 int32_t count) {
    constexpr int32_t historyLength = RDCBlockerState::historyLength;
    const float decay = 1 - meanSpeed, pastDecay = decay * decay * decay * decay;
    float means[historyLength + RMaximalRun];
    for (int32_t i = 0; i < historyLength; ++i)
        means[i] = mean.means[i];
    for (int32_t i = 0; i < count; ++i) {
        const float* const newest = clipped + historyLength + i;
        const float recent = newest[0] + decay * (newest[-2] + decay * (newest[-4] + decay * newest[-6]));
        const float newMean = pastDecay * means[i] + meanSpeed * recent;
        means[historyLength + i] = newMean;
        signal[i] += At(amount, i) * (newest[0] - newMean - signal[i]);
    }
    for (int32_t i = 0; i < historyLength; ++i) {
        mean.sound[i] = clipped[count + i];
        mean.means[i] = means[count + i];
    }
}

}  // namespace RVEC_VARIANT
