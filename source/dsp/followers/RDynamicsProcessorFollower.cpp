#include "dsp/followers/RDynamicsProcessorFollower.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <span>

#include "dsp/RStoreLimited.h"
#include "dsp/filters/RFilter.h"
#include "vector/core/Vectors.h"
#include "vector/math/VectorMath.h"

namespace {

// The interval between updates of the release time, in samples.
constexpr int32_t releaseTimeInterval = 16;

constexpr int32_t partLength = 64;
using Part = std::array<float, partLength>;

// The limits of the power. Silence counts as -120 dB, the lowest level that users can choose. On its way to a
// lower target, a logarithmic release would pass through the audible range in a moment. The squares of
// absurdly large samples may be infinite, and the level could never return from there.
constexpr float minimalPower = 1e-12f;
constexpr float maximalPower = 1e30f;

void LimitPower(std::span<float> power) {
    for (float& sample : power)
        sample = std::min(std::max(minimalPower, sample), maximalPower);  // NaN becomes silence
}

// Far longer than any time that can be set, but short enough to compute with.
constexpr double maximalSeconds = 10;

constexpr double Square(double x) {
    return x * x;
}

// Returns the fraction of the distance to move with each sample, so that 1/e of it is left after `samples`.
double GetSpeed(double samples) {
    return samples > 0 ? -std::expm1(-1 / samples) : 1;
}

// With each sample, the level moves by a fraction of the distance to its target. The curves differ in the
// scale on which this distance is measured. For some of them, the fraction grows with the distance.
enum class Scale { Power, Linear, SquareRoot, Logarithmic };
struct Curve {
    Scale scale;
    bool isSteady = true;
};

// In the order of RAttackReleaseMode.
constexpr Curve attackCurves[] = {{Scale::Logarithmic},
                                  {Scale::SquareRoot},
                                  {Scale::Logarithmic, false},
                                  {Scale::Linear},
                                  {Scale::Power},
                                  {Scale::Logarithmic, false},
                                  {Scale::Linear, false},
                                  {Scale::Logarithmic, false}};
constexpr Curve releaseCurves[] = {{Scale::Power},
                                   {Scale::Linear},
                                   {Scale::SquareRoot},
                                   {Scale::Logarithmic},
                                   {Scale::Logarithmic, false},
                                   {Scale::Logarithmic, false},
                                   {Scale::Linear, false},
                                   {Scale::Logarithmic, false}};

// The moving level and its logarithm. Between two calls, it mostly moves so little that a few terms of a
// series are enough to update one from the other.
class MovingLevel {
public:
    explicit MovingLevel(double first) : level(first) {}

    double Get() const { return level; }
    double GetPosition(Scale scale) {
        switch (scale) {
            case Scale::Power:
                return Square(level);
            case Scale::Linear:
                return level;
            case Scale::SquareRoot:
                return std::sqrt(level);
            case Scale::Logarithmic:
                if (!isLogarithmKnown) logarithm = std::log10(level);
                isLogarithmKnown = true;
                return logarithm;
        }
        return level;
    }
    void MoveTo(Scale scale, double position) {
        switch (scale) {
            case Scale::Power:
                return SetLevel(std::sqrt(position));
            case Scale::Linear:
                return SetLevel(position);
            case Scale::SquareRoot:
                return SetLevel(Square(position));
            case Scale::Logarithmic:
                return SetLogarithm(position);
        }
    }

private:
    static constexpr double smallChange = 0.01;

    void SetLevel(double next) {
        if (isLogarithmKnown) {
            const double x = next / level - 1;
            isLogarithmKnown = std::abs(x) < smallChange;
            logarithm += (x - x * x * (1.0 / 2 - x / 3)) / std::numbers::ln10;
        }
        level = next;
    }
    void SetLogarithm(double next) {
        const double x = (next - logarithm) * std::numbers::ln10;
        if (std::abs(x) < smallChange)
            level *= 1 + x + x * x * (1.0 / 2 + x / 6);
        else
            level = std::exp(std::numbers::ln10 * next);
        logarithm = next;
    }

    double level;
    double logarithm = 0;
    bool isLogarithmKnown = false;  // computed when it is first needed
};

const float* ToScale(Scale scale, const Part& levels, int32_t count, Part& buffer) {
    switch (scale) {
        case Scale::Power:
            RVecSquareFloat(levels.data(), buffer.data(), count);
            break;
        case Scale::Linear:
            return levels.data();
        case Scale::SquareRoot:
            RVecSqrtFloat(levels.data(), buffer.data(), count);
            break;
        case Scale::Logarithmic:
            RVecLog10FastFloat(levels.data(), buffer.data(), count);
            break;
    }
    return buffer.data();
}

// Moves `position` towards one target after the other, as long as they are on the same side of it, but at
// least once. Returns the number of targets used.
template <bool isRising>
int32_t Approach(double& position, const float* targets, int32_t count, double speed) {
    const auto isAhead = [](double target, double from) { return isRising ? target > from : target <= from; };
    const double left = 1 - speed, left2 = left * left, left4 = left2 * left2;
    int32_t done = 0;
    do {
        if (done + 4 <= count) {
            // Take four steps at once if the resulting position is still short of all four targets.
            const float* const four = targets + done;
            const double next =
                left4 * position + speed * (left2 * (left * four[0] + four[1]) + (left * four[2] + four[3]));
            const float nearest = isRising ? std::min(std::min(four[0], four[1]), std::min(four[2], four[3]))
                                           : std::max(std::max(four[0], four[1]), std::max(four[2], four[3]));
            if (isAhead(nearest, next)) {
                position = next;
                done += 4;
                continue;
            }
        }
        position += speed * (targets[done++] - position);
    } while (done < count && isAhead(targets[done], position));
    return done;
}

// Where the user has drawn 0, the level still moves a little.
double GetDrawnSpeedFactor(REnvelopeComputer& shape, double distance) {
    return Square(shape.GetValue(distance)) + 1e-10;
}

}  // namespace

void RFollowerSettings::Store(const RStoreContext& context) {
    RStoreLimited(context, "Attack", attack, 0, maximalSeconds);
    RStoreLimited(context, "Release", release, 0, maximalSeconds);
    RStoreLimited(context, "AutoReleaseSpeed", autoReleaseSpeed, 0, 1000);
    RStoreLimited(context, "Threshold", threshold, 0, 1000);
    RStoreLimited(context, "RMSLength", rmsLength, 0, maximalSeconds);
    RStoreLimited(context, "PeakHold", peakHold, 0, maximalSeconds);
    context.Store("TrueRMS", trueRMS);
    context.Store("ReleaseTimeMode", releaseTimeMode);
    context.Store("AttackMode", attackMode);
    context.Store("ReleaseMode", releaseMode);
}

namespace RDynamicsProcessorFollower {

void RAttackReleaseProcessor::ResetCustomShapes() {
    for (REnvelope* const shape : {&attackShape, &releaseShape}) {
        *shape = {};
        shape->maxY = 4;
        shape->AppendEndPoints(1, 1);
    }
}

void RAttackReleaseProcessor::Setup(const RFollowerSettings& newSettings) {
    attackShapeComputer.BuildFromPoints(attackShape);
    releaseShapeComputer.BuildFromPoints(releaseShape);
    settings = newSettings;
    attackSpeed = GetSpeed(settings.attack * settings.sampleRate);
    rmsSpeed = GetSpeed(settings.rmsLength * settings.sampleRate);
    holdFactor = 1 - GetSpeed(settings.peakHold * settings.sampleRate);
}

void RAttackReleaseProcessor::Attach(RFollowerChannelState& state) const {
    state.sampleCount = 0;
    // The level must not drop if the user changes this or any other setting.
    state.rms.ChangeLength(settings.trueRMS ? settings.rmsLength * settings.sampleRate : 0,
                           static_cast<float>(state.power));
    if (settings.releaseTimeMode == RReleaseTimeMode::Manual)
        state.releaseSpeed = GetSpeed(settings.release * settings.sampleRate);
}

void RAttackReleaseProcessor::Process(RFollowerChannelState& state, const float* power, int32_t count) {
    const bool isManual = settings.releaseTimeMode == RReleaseTimeMode::Manual;
    while (count > 0) {
        const int32_t run = std::min(count, isManual ? partLength : releaseTimeInterval - state.sampleCount);
        FollowPart(state, power, run);
        power += run;
        count -= run;
        if (isManual || (state.sampleCount += run) < releaseTimeInterval) continue;
        state.sampleCount = 0;
        state.releaseSpeed = GetSpeed(GetReleaseSamples(state));
    }
}

void RAttackReleaseProcessor::FollowPart(RFollowerChannelState& state, const float* power, int32_t count) {
    Part levels, attackBuffer, releaseBuffer;
    std::copy_n(power, count, levels.begin());
    DetectPower(state, std::span(levels).first(static_cast<size_t>(count)));
    RVecSqrtFloat(levels.data(), levels.data(), count);
    const Curve& attack = attackCurves[static_cast<size_t>(settings.attackMode.Get())];
    const Curve& release = releaseCurves[static_cast<size_t>(settings.releaseMode.Get())];
    const float* const attackTargets = ToScale(attack.scale, levels, count, attackBuffer);
    const float* const releaseTargets = ToScale(release.scale, levels, count, releaseBuffer);

    MovingLevel level(state.level + RAudioFilters::denormalGuard);
    for (int32_t done = 0; done < count;) {
        const double distance = levels[static_cast<size_t>(done)] - level.Get();
        const bool isRising = distance > 0;
        const Curve& curve = isRising ? attack : release;
        const float* const targets = (isRising ? attackTargets : releaseTargets) + done;
        const double speed = isRising ? attackSpeed : state.releaseSpeed;
        double position = level.GetPosition(curve.scale);
        if (!curve.isSteady) {
            const double speedFactor =
                isRising ? GetAttackSpeedFactor(distance) : GetReleaseSpeedFactor(-distance);
            position += std::min(1.0, speedFactor * speed) * (*targets - position);
            ++done;
        } else if (isRising) {
            done += Approach<true>(position, targets, count - done, speed);
        } else {
            done += Approach<false>(position, targets, count - done, speed);
        }
        level.MoveTo(curve.scale, position);
    }
    state.level = level.Get();
}

double RAttackReleaseProcessor::GetAttackSpeedFactor(double distance) {
    switch (settings.attackMode) {
        case RAttackReleaseMode::Medium:
            return distance + 0.9;
        case RAttackReleaseMode::Extreme:
            return 4 * distance + 0.9;
        default:
            return GetDrawnSpeedFactor(attackShapeComputer, distance);
    }
}

double RAttackReleaseProcessor::GetReleaseSpeedFactor(double distance) {
    switch (settings.releaseMode) {
        case RAttackReleaseMode::Fastest:
            return distance + 0.9;
        case RAttackReleaseMode::Extreme:
            return Square(std::max(0.9, 2.1 * distance + 0.7));
        default:
            return GetDrawnSpeedFactor(releaseShapeComputer, distance);
    }
}

void RAttackReleaseProcessor::DetectPower(RFollowerChannelState& state, std::span<float> power) const {
    LimitPower(power);
    if (settings.rmsLength > 0 && settings.trueRMS) {
        state.rms.Process(power);
        LimitPower(power);  // rounding can take a mean below 0
    }
    const double speed = settings.trueRMS ? 1 : rmsSpeed;
    if (speed == 1 && holdFactor == 0) {
        state.power = power.back();
        return;
    }
    for (float& sample : power) {
        state.power = std::max(state.power + speed * (sample - state.power), holdFactor * state.power);
        sample = static_cast<float>(state.power);
    }
}

double RAttackReleaseProcessor::GetReleaseSamples(RFollowerChannelState& state) const {
    const double rate = settings.sampleRate;
    const double attack = std::max(settings.attack, 0.001);
    const double release = settings.release;
    const double excess = std::max(0.0, state.level - settings.threshold);
    const double headroom = std::max(1 - settings.threshold, 1e-6);

    // Moves towards the release time above the threshold, and towards the attack time below it.
    const auto glide = [&](double speed) {
        const double next = state.releaseSamples + releaseTimeInterval * speed;
        state.releaseSamples = excess > 0 ? std::min(next, release * rate) : std::max(next, attack * rate);
        return state.releaseSamples;
    };
    // Interpolates between a time at the threshold and another one at full level, and extrapolates beyond.
    const auto byLevel = [&](double quiet, double loud, double fraction) {
        return std::min(quiet + (loud - quiet) * fraction, maximalSeconds) * rate;
    };
    const double shortest = settings.threshold > 0 ? 1e-4 * rate : 0;
    switch (settings.releaseTimeMode) {
        case RReleaseTimeMode::Manual:
            return release * rate;
        case RReleaseTimeMode::Automatic:
            return glide(settings.autoReleaseSpeed * (state.level - settings.threshold));
        case RReleaseTimeMode::AutomaticFast:
            return glide(excess > 0 ? settings.autoReleaseSpeed : -settings.autoReleaseSpeed);
        case RReleaseTimeMode::Linear1:
            return byLevel(attack, release, std::sqrt(excess / headroom));
        case RReleaseTimeMode::Linear2:
            return std::max(byLevel(attack, release, std::min(excess, 1.0) / headroom), shortest);
        case RReleaseTimeMode::Opto:
            return std::max(byLevel(release, attack, std::min(excess, 1.0) / headroom), shortest);
    }
    return 0;
}

}  // namespace RDynamicsProcessorFollower
