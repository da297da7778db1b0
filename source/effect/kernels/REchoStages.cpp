#include "effect/REchoStages.h"

#include <immintrin.h>

#include <algorithm>

#include "vector/dispatch/FourDoubles.h"

namespace RVEC_VARIANT {
namespace {

// 0, 1, 2... as floats: no processor before AVX2 makes eight of them at once from integers.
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

// Without sides, or when only what is heard crosses over, there is less to do.
enum class Crossing { None, Heard, All };

template <Crossing crossing, bool isAdding>
void Pass(const REchoWeights& from, const REchoWeights& ways, RRamp fade, const REchoSignals& signals,
          int32_t count) {
    for (int32_t channel = 0; channel < signals.channelCount; ++channel) {
        const int32_t side = signals.channelCount == 2 ? channel : 0;
        const auto get = [&](RSides REchoWeights::*which, int32_t place) {
            return [start = (from.*which)[place], way = (ways.*which)[place]](float part) {
                return start + part * way;
            };
        };
        const auto source = get(&REchoWeights::source, side), echo = get(&REchoWeights::echo, side);
        const auto otherSource = get(&REchoWeights::source, 2 + side);
        const auto otherEcho = get(&REchoWeights::echo, 2 + side);
        const auto heard = get(&REchoWeights::output, side);
        const auto otherHeard = get(&REchoWeights::output, 2 + side);

        const int32_t neighbour = crossing == Crossing::None ? channel : 1 - channel;
        const float *const sources = signals.sources[channel], *const echoes = signals.echoes[channel];
        const float* const otherSources = signals.sources[neighbour];
        const float* const otherEchoes = signals.echoes[neighbour];
        float *const line = signals.lines[channel], *const output = signals.outputs[channel];
        const float limit = signals.limit;
#pragma GCC ivdep
        for (int32_t i = 0; i < count; ++i) {
            const float part = At(fade, i);
            float in = source(part) * sources[i] + echo(part) * echoes[i];
            float out = heard(part) * echoes[i];
            if constexpr (crossing == Crossing::All)
                in += otherSource(part) * otherSources[i] + otherEcho(part) * otherEchoes[i];
            if constexpr (crossing != Crossing::None) out += otherHeard(part) * otherEchoes[i];
            line[i] = std::min(std::max(in, -limit), limit);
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

// Of silence a filter remembers nothing: it would fade into denormal numbers, with which processors are slow.
[[gnu::always_inline]] inline RBiquadMemory<TwoDoubles> DropSilence(TwoDoubles w1, TwoDoubles w2,
                                                                    TwoDoubles w3) {
    const TwoDoubles size = w1 * w1 + w2 * w2;
    const auto isSound = (size > 1e-50) & (size < 1e50);
    return {isSound ? w1 : TwoDoubles{}, isSound ? w2 : TwoDoubles{}, isSound ? w3 : TwoDoubles{}};
}

// A low-pass or a high-pass, without its gain: that comes behind it, and then b2 is 1. Else it is as in
// RVectorIIRFilter.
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

// As many floats as the processor computes at once.
#ifdef __AVX__
using Floats = __m256;
[[gnu::always_inline]] inline Floats Load(const float* src) {
    return _mm256_loadu_ps(src);
}
[[gnu::always_inline]] inline void Store(Floats x, float* dst) {
    _mm256_storeu_ps(dst, x);
}
[[gnu::always_inline]] inline Floats Min(Floats a, Floats b) {
    return _mm256_min_ps(a, b);
}
[[gnu::always_inline]] inline Floats Max(Floats a, Floats b) {
    return _mm256_max_ps(a, b);
}
#else
using Floats = __m128;
[[gnu::always_inline]] inline Floats Load(const float* src) {
    return _mm_loadu_ps(src);
}
[[gnu::always_inline]] inline void Store(Floats x, float* dst) {
    _mm_storeu_ps(dst, x);
}
[[gnu::always_inline]] inline Floats Min(Floats a, Floats b) {
    return _mm_min_ps(a, b);
}
[[gnu::always_inline]] inline Floats Max(Floats a, Floats b) {
    return _mm_max_ps(a, b);
}
#endif
constexpr int32_t lanes = sizeof(Floats) / sizeof(float);

[[gnu::always_inline]] inline Floats Clip(Floats dry, float evenHarmonics) {
    const Floats one = Floats{} + 1;
    const Floats x = Max(Min(dry, one), -one);
    const Floats x2 = x * x;
    const Floats x4 = x2 * x2;
    // This fraction is within 4e-8 of the curve.
    const Floats above = x * ((40.79574427f + 48.02946017f * x2) + 7.33758628f * x4);
    const Floats below = (12.93727962f + 57.79313092f * x2) + (24.43238436f + x2) * x4;
    const Floats clipped = above / below;
    const Floats change = clipped - dry;
    // Without its limit, this square would let loud sound grow from echo to echo.
    return clipped + evenHarmonics * Min(change * change, one);
}

}  // namespace

void RPassEchoes(const REchoWeights& from, const REchoWeights& to, RRamp fade, const REchoSignals& signals,
                 int32_t count) {
    const REchoWeights& start = fade.step == 0 ? to : from;
    REchoWeights ways;
    for (RSides REchoWeights::*const which :
         {&REchoWeights::source, &REchoWeights::echo, &REchoWeights::output})
        ways.*which = to.*which - start.*which;
    const auto crosses = [&](RSides REchoWeights::*which) {
        const RSides here = start.*which, there = to.*which;
        return here[2] != 0 || here[3] != 0 || there[2] != 0 || there[3] != 0;
    };
    const bool isStereo = signals.channelCount == 2;
    const auto pass = [&]<bool isAdding>() {
        if (isStereo && (crosses(&REchoWeights::source) || crosses(&REchoWeights::echo)))
            return Pass<Crossing::All, isAdding>;
        const bool isHeard = isStereo && crosses(&REchoWeights::output);
        return isHeard ? Pass<Crossing::Heard, isAdding> : Pass<Crossing::None, isAdding>;
    };
    (signals.isAdding ? pass.template operator()<true>() : pass.template operator()<false>())(
        start, ways, fade, signals, count);
}

void RCrossfade(RRamp fade, const float* other, float* signal, int32_t count) {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i) {
        const float part = At(fade, i);
        signal[i] = (1 - part) * signal[i] + part * other[i];
    }
}

void RFilterSignals(RFilterRow* const* rows, int32_t rowCount, float* const* signals, float limit,
                    int32_t count) {
    (rowCount > 1 ? Run<2> : Run<1>)(rows, signals, limit, count);
}

void RSaturateSignals(const RSaturation& saturation, RSaturatedSignal* signals, int32_t signalCount,
                      int32_t count) {
    const RRamp amount = saturation.amount;
    const float evenHarmonics = saturation.evenHarmonics;
    const float* const offsetFrames = frames.numbers + saturation.firstFrame;
    // Rounds to so few bits that the sums are exact: else they would depend on the lengths of the runs, and
    // a loop that saturates makes another sound of the smallest difference.
    constexpr float rounder = 1.5f * RMaximalRun;
    for (RSaturatedSignal* signal = signals; signal < signals + signalCount; ++signal) {
        float* const samples = signal->samples;
        const RRamp offset = signal->offset;
        Floats sums{};
        const auto saturate = [&](Floats dry, Floats frame, Floats offsetFrame)
            __attribute__((always_inline)) {
            const Floats wet = Clip(dry, evenHarmonics) - (offset.start + offsetFrame * offset.step);
            sums += (wet + rounder) - rounder;
            return dry + (amount.start + frame * amount.step) * (wet - dry);
        };
        int32_t i = 0;
        for (; i + lanes <= count; i += lanes)
            Store(saturate(Load(samples + i), Load(frames.numbers + i), Load(offsetFrames + i)), samples + i);
        for (int32_t lane = 0; lane < lanes; ++lane)
            signal->sum += sums[lane];
        for (; i < count; ++i) {
            sums = Floats{};
            samples[i] =
                saturate(Floats{} + samples[i], Floats{} + frames.numbers[i], Floats{} + offsetFrames[i])[0];
            signal->sum += sums[0];
        }
    }
}

}  // namespace RVEC_VARIANT
