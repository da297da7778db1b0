#include "effect/RSaturator.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// Calls run(width, shape). Every shape starts at 0 with the slope 1, so that it continues the straight part
// below the threshold. The width is the input at which the shape ends.
template <class Run>
float RunShape(int32_t curve, const Run& run) {
    constexpr float pi = std::numbers::pi_v<float>;
    constexpr float cubicPeak = 1.1941918983186133f;
    switch (curve) {
        case 0:
            return run(pi / 2, [](float x) { return std::sin(x); });
        case 1:
            return run(cubicPeak, [](float x) { return x - 0.15f * x * x - 0.15f * x * x * x; });
        case 2:
            return run(1, [](float x) { return x - 0.5f * x * x; });
        case 3:
            return run(1, [](float x) { return x / (x * x + 1); });
        case 4:
            return run(pi, [](float x) { return std::tanh(x); });
        case 5:
            return run(3, [](float x) { return x * (x * x + 27) / (9 * x * x + 27); });
        case 6:
            return run(2 * pi, [](float x) { return std::atan(x); });
        default:
            return run(1, [](float x) { return x; });
    }
}

}  // namespace

float RSaturator::Setup(int32_t newCurve, float newThreshold) noexcept {
    curve = newCurve;
    threshold = newThreshold;
    outputScale = 1;
    const float height = RunShape(curve, [&](float width, const auto& shape) {
        bendWidth = threshold < 1 ? width / (1 - threshold) : width;
        bendHeight = 1 / bendWidth;
        return Bend(shape, 1);
    });
    outputScale = 1 / height;
    return height;
}

template <class Shape>
float RSaturator::Bend(const Shape& shape, float input) const noexcept {
    const float straight = std::min(threshold, input);
    const float bent = std::min(1.0f, input) - straight;
    return (straight + shape(bent * bendWidth) * bendHeight) * outputScale;
}

float RSaturator::Evaluate(float input) const noexcept {
    return RunShape(curve, [&](float, const auto& shape) { return Bend(shape, input); });
}

void RSaturator::Prepare(double sampleRate) noexcept {
    constexpr double lowestFrequency = 10;  // in Hz; anything below counts as a DC offset
    meanSpeed = static_cast<float>(-std::expm1(-2 * std::numbers::pi * lowestFrequency * 2 / sampleRate));
    Reset();
}

void RSaturator::Reset() noexcept {
    amount.Finish();
    means = {};
}

void RSaturator::Process(std::span<float* const> signals, int32_t count) noexcept {
    if (IsOff()) return;
    const RRamp mix = amount.Advance(count);
    std::array<float, RDCBlockerState::historyLength + RMaximalRun> clipped;
    for (size_t i = 0; i < signals.size(); ++i) {
        if (!signals[i]) continue;
        float* const output = std::copy_n(means[i].sound, RDCBlockerState::historyLength, clipped.data());
        Clip(signals[i], output, count);
        RMixClipped(mix, meanSpeed, clipped.data(), means[i], signals[i], count);
    }
}

void RSaturator::Clip(const float* signal, float* clipped, int32_t count) const noexcept {
    if (curve == 4 && threshold == 0) return RClip(signal, evenHarmonics, clipped, count);
    for (int32_t i = 0; i < count; ++i) {
        const float bent = std::copysign(Evaluate(std::abs(signal[i])), signal[i]);
        const float change = bent - signal[i];
        clipped[i] = bent + evenHarmonics * std::min(change * change, 1.0f);
    }
}
