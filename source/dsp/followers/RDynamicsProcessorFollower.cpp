#include "dsp/followers/RDynamicsProcessorFollower.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "dsp/RStoreLimited.h"
#include "dsp/filters/RFilter.h"
#include "vector/math/VectorMath.h"

namespace {

// How often the release time is looked after, in samples.
constexpr int32_t releaseTimeInterval = 16;

// The squares of absurd samples may be infinite; the level must find its way back from them.
constexpr float loudestPower = 1e30f;

// Far beyond what can be set, near enough to compute with.
constexpr double longestSeconds = 10;

constexpr double Square(double x) {
    return x * x;
}

// The fraction of its way that something goes with each sample when 1/e of it is left after `samples`.
double GetSpeed(double samples) {
    return samples > 0 ? -std::expm1(-1 / samples) : 1;
}

// The level goes a fraction of its way to the target. The ways differ in the scale on which they are
// measured.
double MoveLinear(double level, double target, double fraction) {
    return target + (level - target) * (1 - fraction);
}
double MoveLogarithmic(double level, double target, double fraction) {
    return std::exp(MoveLinear(std::log(level), std::log(target), fraction));
}
double MovePower(double level, double target, double fraction) {
    return std::sqrt(MoveLinear(Square(level), Square(target), fraction));
}
double MoveSquareRoot(double level, double target, double fraction) {
    return Square(MoveLinear(std::sqrt(level), std::sqrt(target), fraction));
}

// Where 0 is drawn the level still does not stand still.
double GetDrawnHaste(REnvelopeComputer& shape, double distance) {
    return Square(shape.GetValue(distance)) + 1e-10;
}

}  // namespace

void RFollowerSettings::Store(const RStoreContext& context) {
    RStoreLimited(context, "Attack", attack, 0, longestSeconds);
    RStoreLimited(context, "Release", release, 0, longestSeconds);
    RStoreLimited(context, "AutoReleaseSpeed", autoReleaseSpeed, 0, 1000);
    RStoreLimited(context, "Threshold", threshold, 0, 1000);
    RStoreLimited(context, "RMSLength", rmsLength, 0, longestSeconds);
    RStoreLimited(context, "PeakHold", peakHold, 0, longestSeconds);
    context.Store("TrueRMS", trueRMS);
    context.Store("ReleaseTimeMode", releaseTimeMode);
    context.Store("AttackMode", attackMode);
    context.Store("ReleaseMode", releaseMode);
}

namespace RDynamicsProcessorFollower {

void RAttackReleaseProcessor::ResetCustomShapes() {
    for (REnvelope* const shape : {&attackShape, &releaseShape}) {
        shape->points.clear();
        shape->minY = 0;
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
    // Whoever turns another knob, or this one, does not want the level to drop.
    state.rms.ChangeLength(settings.trueRMS ? settings.rmsLength * settings.sampleRate : 0,
                           static_cast<float>(state.power));
    if (settings.releaseTimeMode == RReleaseTimeMode::Manual)
        state.releaseSpeed = GetSpeed(settings.release * settings.sampleRate);
}

void RAttackReleaseProcessor::Process(RFollowerChannelState& state, float* block, int32_t count) {
    DetectPower(state, block, count);
    RVecSqrtFloat(block, block, count);

    // Logarithms need a level above 0.
    state.level += RAudioFilters::DenormalGuard;
    state.blockPeak = 0;
    for (float& sample : std::span(block, static_cast<size_t>(count))) {
        const double target = sample + RAudioFilters::DenormalGuard;
        state.level =
            target > state.level ? Rise(state.level, target) : Fall(state.level, target, state.releaseSpeed);
        if (settings.releaseTimeMode != RReleaseTimeMode::Manual &&
            ++state.sampleCount == releaseTimeInterval) {
            state.sampleCount = 0;
            state.releaseSpeed = GetSpeed(GetReleaseSamples(state));
        }
        sample = static_cast<float>(state.level);
        state.blockPeak = std::max(state.blockPeak, sample);
    }
}

void RAttackReleaseProcessor::DetectPower(RFollowerChannelState& state, float* block, int32_t count) const {
    for (float& sample : std::span(block, static_cast<size_t>(count))) {
        const float input = std::min(std::max(0.0f, sample), loudestPower);
        const double detected =
            settings.trueRMS ? state.rms.Add(input) : MoveLinear(state.power, input, rmsSpeed);
        state.power = std::max(detected, holdFactor * state.power);
        sample = static_cast<float>(state.power);
    }
}

double RAttackReleaseProcessor::Rise(double level, double target) {
    const double distance = target - level;
    const auto fraction = [&](double haste) { return std::min(1.0, haste * attackSpeed); };
    switch (settings.attackMode) {
        case RAttackReleaseMode::Slowest:
            return MoveLogarithmic(level, target, attackSpeed);
        case RAttackReleaseMode::Slow:
            return MoveSquareRoot(level, target, attackSpeed);
        case RAttackReleaseMode::Medium:
            return MoveLogarithmic(level, target, fraction(distance + 0.9));
        case RAttackReleaseMode::Fast:
            return MoveLinear(level, target, attackSpeed);
        case RAttackReleaseMode::Fastest:
            return MovePower(level, target, attackSpeed);
        case RAttackReleaseMode::Extreme:
            return MoveLogarithmic(level, target, fraction(4 * distance + 0.9));
        case RAttackReleaseMode::Custom:
            return MoveLinear(level, target, fraction(GetDrawnHaste(attackShapeComputer, distance)));
        case RAttackReleaseMode::CustomLogarithmic:
            return MoveLogarithmic(level, target, fraction(GetDrawnHaste(attackShapeComputer, distance)));
    }
    return target;
}

double RAttackReleaseProcessor::Fall(double level, double target, double speed) {
    const double distance = level - target;
    const auto fraction = [&](double haste) { return std::min(1.0, haste * speed); };
    switch (settings.releaseMode) {
        case RAttackReleaseMode::Slowest:
            return MovePower(level, target, speed);
        case RAttackReleaseMode::Slow:
            return MoveLinear(level, target, speed);
        case RAttackReleaseMode::Medium:
            return MoveSquareRoot(level, target, speed);
        case RAttackReleaseMode::Fast:
            return MoveLogarithmic(level, target, speed);
        case RAttackReleaseMode::Fastest:
            return MoveLogarithmic(level, target, fraction(distance + 0.9));
        case RAttackReleaseMode::Extreme:
            return MoveLogarithmic(level, target, fraction(Square(std::max(0.9, 2.1 * distance + 0.7))));
        case RAttackReleaseMode::Custom:
            return MoveLinear(level, target, fraction(GetDrawnHaste(releaseShapeComputer, distance)));
        case RAttackReleaseMode::CustomLogarithmic:
            return MoveLogarithmic(level, target, fraction(GetDrawnHaste(releaseShapeComputer, distance)));
    }
    return target;
}

double RAttackReleaseProcessor::GetReleaseSamples(RFollowerChannelState& state) const {
    const double rate = settings.sampleRate;
    const double attack = std::max(settings.attack, 0.001);
    const double release = settings.release;
    const double excess = std::max(0.0, state.level - settings.threshold);
    const double headroom = std::max(1 - settings.threshold, 1e-6);

    // Towards the release time while it is loud, towards the attack time while it is not.
    const auto glide = [&](double speed) {
        const double moved = state.releaseSamples + releaseTimeInterval * speed;
        state.releaseSamples = excess > 0 ? std::min(moved, release * rate) : std::max(moved, attack * rate);
        return state.releaseSamples;
    };
    // From one time at the threshold to another at full level, and on from there.
    const auto byLevel = [&](double quiet, double loud, double fraction) {
        return std::min(quiet + (loud - quiet) * fraction, longestSeconds) * rate;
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
