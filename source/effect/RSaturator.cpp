#include "effect/RSaturator.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// tanh as Lambert's continued fraction x / (1 + x^2 / (3 + x^2 / (5 + ...))), cut after eight terms and
// written as one fraction. It is as good as a float up to pi, and unlike std::tanh it lets the compiler work
// on several samples at once.
float Tanh(float x) {
    const float s = x * x;
    return x * (2027025 + s * (270270 + s * (6930 + s * 36))) /
           (2027025 + s * (945945 + s * (51975 + s * (630 + s))));
}

// Calls run(width, shape). Every shape leaves 0 with slope 1, so that it continues the straight part below
// the threshold; the width is the input at which it ends.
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
            return run(pi, [](float x) { return Tanh(x); });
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

void RSaturator::Process(float* samples, RRamp amount, int32_t first, int32_t count) const noexcept {
    RunShape(curve, [&](float, const auto& shape) {
        for (int32_t i = 0; i < count; ++i) {
            const float dry = samples[i];
            const float bent = std::copysign(Bend(shape, std::abs(dry)), dry);
            // Without a limit this square would let loud sound grow from echo to echo.
            const float lost = std::max(-1.0f, std::min(1.0f, bent - dry));
            const float wet = amount.At(first + i);
            samples[i] = (1 - wet) * dry + wet * (bent + evenHarmonics * lost * lost);
        }
        return 0.0f;
    });
}
