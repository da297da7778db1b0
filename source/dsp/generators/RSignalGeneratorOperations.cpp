#include "dsp/generators/RSignalGeneratorOperations.h"

#include <algorithm>
#include <cmath>

#include "dsp/RStoreLimited.h"
#include "dsp/generators/RResampleLinear.h"
#include "dsp/generators/RSignalGeneratorShapes.h"
#include "values/RRounding.h"
#include "vector/math/VectorMath.h"

namespace {

constexpr int32_t length = RSignalGeneratorShapes::cycleLength;
constexpr int32_t lastPoint = length - 1;
static_assert((length & lastPoint) == 0, "an index wraps by a mask");

bool IsOn(double setting) {
    return std::abs(setting) >= 1e-50;
}

double Limit(double setting) {
    return std::clamp(setting, -1.0, 1.0);
}

// Replaces each position in `cycle` by the point that the old cycle has there. Positions between two points
// are interpolated; those after the last point continue at the first one.
void Warp(float* cycle, const float* old) {
    for (int32_t i = 0; i < length; ++i) {
        const float position = cycle[i];
        const auto point = static_cast<int32_t>(position);
        const float here = old[point & lastPoint];
        const float next = old[(point + 1) & lastPoint];
        cycle[i] = here + (position - static_cast<float>(point)) * (next - here);
    }
}

void Shift(float* cycle, double phase) {
    const auto points = static_cast<int32_t>(RRoundHalfUp(phase * length)) & lastPoint;
    std::rotate(cycle, cycle + length - points, cycle + length);
}

void Skew(float* positions, double skew) {
    const double slope = std::pow(3, skew);  // at both ends
    for (int32_t i = 0; i < length; ++i) {
        const double x = i * (1.0 / lastPoint);
        positions[i] =
            static_cast<float>(lastPoint * ((((2 * slope - 2) * x + 3 - 3 * slope) * x + slope) * x));
    }
}

void FullSkew(float* positions, double skew) {
    const bool isFromEnd = skew < 0;
    for (int32_t i = 0; i < length; ++i)
        positions[i] = static_cast<float>(isFromEnd ? lastPoint - i : i) / lastPoint;
    RVecPowConstFloat(positions, static_cast<float>(std::pow(10, std::abs(skew))), positions, length);
    for (int32_t i = 0; i < length; ++i)
        positions[i] = lastPoint * (isFromEnd ? 1 - positions[i] : positions[i]);
}

void MoveMiddle(float* cycle, float* scratch, double halve) {
    constexpr int32_t half = length / 2;
    const auto middle = half + static_cast<int32_t>(halve * (half - 2));
    if (middle == half) return;
    std::copy_n(cycle, length, scratch);
    RResampleLinear(cycle, middle, scratch, half);
    RResampleLinear(cycle + middle, length - middle, scratch + half, half);
}

void AddHarmonic(float* cycle, const float* old, int32_t harmonic, double amplitude, double phase) {
    const double start = (phase - std::floor(phase)) * length;
    const auto point = static_cast<int32_t>(start);
    const double fraction = start - point;
    const auto here = static_cast<float>(amplitude * (1 - fraction));
    const auto next = static_cast<float>(amplitude * fraction);
    for (int32_t i = 0; i < length; ++i) {
        const int32_t position = point + harmonic * i;
        cycle[i] += here * old[position & lastPoint] + next * old[(position + 1) & lastPoint];
    }
}

void FollowCurve(float* positions, REnvelopeComputer& computer) {
    computer.RenderFloatBlock(positions, 0, 1.0 / lastPoint, length);
    // Smooth curves may overshoot the points that they connect, so the positions wrap around.
    for (int32_t i = 0; i < length; ++i)
        positions[i] = length * (positions[i] - std::floor(positions[i]));
}

REnvelope MakeIdentity(double minimum) {
    REnvelope curve;
    curve.minX = curve.minY = minimum;
    curve.AppendEndPoints(minimum, 1);
    return curve;
}

}  // namespace

RSignalGeneratorOperations::RSignalGeneratorOperations()
    : transform(MakeIdentity(0)), amplitudeTransform(MakeIdentity(-1)) {}

void RSignalGeneratorOperations::ResetSettings() {
    phase = skew = fullSkew = halve = 0;
    harmonics = harmonicPhases = {};
    transformEnable = amplitudeTransformEnable = false;
}

void RSignalGeneratorOperations::ApplyOperations(float* cycle, float* scratch,
                                                 REnvelopeComputer& computer) const {
    const auto warp = [&](const auto& writePositions) {
        std::copy_n(cycle, length, scratch);
        writePositions();
        Warp(cycle, scratch);
    };
    if (IsOn(phase)) Shift(cycle, Limit(phase));
    if (IsOn(skew)) warp([&] { Skew(cycle, Limit(skew)); });
    if (IsOn(fullSkew)) warp([&] { FullSkew(cycle, Limit(fullSkew)); });
    if (IsOn(halve)) MoveMiddle(cycle, scratch, Limit(halve));
    if (std::any_of(harmonics.begin(), harmonics.end(), IsOn)) {
        std::copy_n(cycle, length, scratch);
        for (int32_t i = 0; i < harmonicCount; ++i)
            if (IsOn(harmonics[i]))
                AddHarmonic(cycle, scratch, firstHarmonic + i, harmonics[i], harmonicPhases[i]);
    }
    if (transformEnable) {
        computer.BuildFromPoints(transform);
        warp([&] { FollowCurve(cycle, computer); });
    }
}

void RSignalGeneratorOperations::ApplyValueCurve(float* cycle, REnvelopeComputer& computer) const {
    if (!amplitudeTransformEnable) return;
    computer.BuildFromPoints(amplitudeTransform);
    for (int32_t i = 0; i < length; ++i)
        cycle[i] = static_cast<float>(computer.GetValue(cycle[i]));
}

void RSignalGeneratorOperations::Store(const RStoreContext& context) {
    const auto storeSetting = [&](const RString& name, RAtomicValue<double>& setting) {
        RStoreLimited(context, name, setting, -1, 1, 0);
    };
    storeSetting("Phase", phase);
    storeSetting("Skew", skew);
    storeSetting("FullSkew", fullSkew);
    storeSetting("Halve", halve);
    for (int32_t i = 0; i < harmonicCount; ++i) {
        const RString number = RString::FromInteger(firstHarmonic + i);
        storeSetting("Harmonic" + number, harmonics[i]);
        context.Store("HarmonicPhase" + number, harmonicPhases[i], 0);
    }
    context.Store("TransformEnable", transformEnable, false);
    context.Store("AmplitudeTransformEnable", amplitudeTransformEnable, false);

    const auto storeCurve = [&](const RString& name, REnvelope& curve) {
        if (context.saving || context.item->FindSubItem(name)) curve.Store(context.GetSubItem(name));
    };
    storeCurve("Transform", transform);
    storeCurve("AmplitudeTransform", amplitudeTransform);
}
