#include "dsp/RADSR.h"

#include <algorithm>

#include "foundation/RSynchronizerLock.h"

namespace {

// A held note waits in the middle of the curve, in a part of this length.
constexpr double sustainSeconds = 0.05;

constexpr double heldForever = 1e50;

}  // namespace

RADSR::RADSR() {
    envelopeAttack.AppendEndPoints(0, 0.5);
    REnvelopePoint top;
    top.x = 0.5;
    top.y = 1;
    envelopeAttack.points.insert(envelopeAttack.points.begin() + 1, top);
    envelopeRelease.AppendEndPoints(1, 0);
}

void RADSR::ComputeEnvelope() {
    const RSynchronizerLock guard(lock);
    for (double* const time : {&delay, &attack, &hold, &decay, &release})
        *time = std::clamp(*time, 0.0, 10.0);
    for (double* const level : {&sustain, &smoothing})
        *level = std::clamp(*level, 0.0, 1.0);
    for (double* const shape : {&attackShape, &decayShape, &releaseShape})
        *shape = std::clamp(*shape, -1.0, 1.0);
    if (customShape)
        MakeCustomEnvelope();
    else
        MakeStandardEnvelope();
    computer.BuildFromPoints(envelope);
}

void RADSR::MakeStandardEnvelope() {
    delayEnd = sampleRate * delay;
    attackEnd = delayEnd + sampleRate * attack;
    holdEnd = attackEnd + sampleRate * hold;
    decayEnd = holdEnd + sampleRate * decay;
    sustainEnd = decayEnd + sampleRate * sustainSeconds;
    releaseEnd = sustainEnd + sampleRate * release;

    envelope.points.clear();
    const auto append = [this](double x, double y, double curvature, double smoothLeft, double smoothRight) {
        REnvelopePoint& point = envelope.points.emplace_back();
        point.x = x;
        point.y = y;
        point.c = curvature;
        point.smoothX1 = smoothLeft;
        point.smoothX2 = smoothRight;
        point.flags = 0;
    };
    append(0, 0, -attackShape, 0, 0);
    if (delayEnd > 0) append(delayEnd, 0, -attackShape, smoothing, smoothing);
    append(attackEnd, 1, decayShape, smoothing, smoothing);
    if (holdEnd > attackEnd) append(holdEnd, 1, decayShape, smoothing, smoothing);
    if (sustain != 1) append(decayEnd, sustain, 0, smoothing, 0);
    append(sustainEnd, sustain, releaseShape, 0, 0);
    append(releaseEnd, 0, 0, 0, 0);
    envelope.minX = 0;
    envelope.maxX = releaseEnd;
}

void RADSR::MakeCustomEnvelope() {
    const double attackLength = sampleRate * attack;
    const double releaseLength = sampleRate * release;
    delayEnd = 0;
    attackEnd = holdEnd = decayEnd = attackLength;
    sustainEnd = decayEnd + sampleRate * sustainSeconds;
    releaseEnd = sustainEnd + releaseLength;

    envelope = envelopeAttack;
    for (REnvelopePoint& point : envelope.points)
        point.x *= attackLength;
    envelope.minX = 0;
    envelope.maxX = releaseEnd;

    REnvelope end = envelopeRelease;
    for (REnvelopePoint& point : end.points)
        point.x = sustainEnd + point.x * releaseLength;
    if (!envelope.points.empty() && !end.points.empty() && end.points[0].y != 0) {
        const double factor = envelope.points.back().y / end.points[0].y;
        end.minY *= factor;
        end.maxY *= factor;
        for (REnvelopePoint& point : end.points)
            point.y *= factor;
    }
    end.StretchValues();
    envelope.points.insert(envelope.points.end(), end.points.begin(), end.points.end());
    envelope.ValidatePoints();
}

void RADSR::Store(const RStoreContext& context) {
    context.Store("Attack", attack);
    context.Store("Release", release);
    context.Store("CustomShape", customShape, false);
    if (customShape) {
        envelopeAttack.Store(context.GetSubItem("EnvelopeAttack"));
        envelopeRelease.Store(context.GetSubItem("EnvelopeRelease"));
    } else {
        context.Store("Delay", delay);
        context.Store("Hold", hold);
        context.Store("Decay", decay);
        context.Store("AttackShape", attackShape);
        context.Store("DecayShape", decayShape);
        context.Store("ReleaseShape", releaseShape);
        context.Store("Sustain", sustain);
        context.Store("Smoothing", smoothing);
    }
    if (!context.saving) ComputeEnvelope();
}

void RADSR::Trigger(PlayState& state, double start) noexcept {
    state.holdCounter = heldForever;
    if (state.position < holdEnd) return;
    if (state.position >= releaseEnd) {
        state.position = start;
        return;
    }
    // Halving finds the place in the attack that has the present level.
    const double level = computer.GetValue(state.position);
    double low = delayEnd;
    double high = attackEnd;
    for (int halving = 0; halving < 20; ++halving) {
        const double middle = (low + high) / 2;
        (level > computer.GetValue(middle) ? low : high) = middle;
    }
    state.position = (low + high) / 2;
}

void RADSR::Release(PlayState& state, double delaySteps) const noexcept {
    if (state.position < sustainEnd)
        state.holdCounter = delaySteps - std::max(0.0, decayEnd - state.position);
}

double RADSR::Step(PlayState& state, double step) noexcept {
    const double level = computer.GetValue(state.position);
    if (state.position < decayEnd || state.position >= sustainEnd)
        state.position += step;
    else if (state.holdCounter >= 1)
        state.holdCounter -= 1;
    else
        state.position = sustainEnd;
    return level;
}
