#include "dsp/envelopes/RADSR.h"

#include <algorithm>
#include <utility>

#include "foundation/threads/RSynchronizerLock.h"

namespace {

// The length of the sustain part, in which a held note waits.
constexpr double sustainSeconds = 0.05;

constexpr double heldForever = 1e50;

constexpr size_t maximalPointCount = 7;  // of a curve without custom shapes

// Only writes the setting if it is out of range, because a host may be setting it.
void Limit(RAtomicValue<double>& setting, double lowest, double highest) {
    if (setting < lowest || setting > highest) setting = std::clamp<double>(setting, lowest, highest);
}

}  // namespace

RADSR::RADSR() {
    envelopeAttack.AppendEndPoints(0, 0.5);
    REnvelopePoint top;
    top.x = 0.5;
    top.y = 1;
    envelopeAttack.points.insert(envelopeAttack.points.begin() + 1, top);
    envelopeRelease.AppendEndPoints(1, 0);
    Reserve();
    MakeEnvelope();
}

// Allocates enough memory for all curves that automation can lead to on the audio thread. Drawn points
// without room in a short attack return when it gets longer.
void RADSR::Reserve() {
    const size_t pointCount =
        std::max(maximalPointCount, envelopeAttack.points.size() + envelopeRelease.points.size());
    envelope.points.reserve(pointCount);
    computer.Reserve(pointCount);
}

void RADSR::ComputeEnvelope() {
    for (bool isNewest = false; !isNewest;) {
        RADSR next = [this] {
            const RSynchronizerLock guard(lock);
            LimitSettings();
            return *this;
        }();
        next.Reserve();
        next.MakeEnvelope();

        const RSynchronizerLock guard(lock);
        isNewest = next.envelopeCount == envelopeCount + 1;
        if (!isNewest) continue;  // another thread has made one meanwhile, perhaps from older settings
        envelopeCount = next.envelopeCount;
        ends = next.ends;
        std::swap(envelope, next.envelope);
        std::swap(customRelease, next.customRelease);
        std::swap(computer, next.computer);
    }
}

void RADSR::UpdateIfPending() {
    if (!std::atomic_ref(isUpdatePending).exchange(false)) return;
    const RSynchronizerLock guard(lock);
    LimitSettings();
    MakeEnvelope();
}

void RADSR::LimitSettings() {
    for (RAtomicValue<double>* const time : {&delay, &attack, &hold, &decay, &release})
        Limit(*time, 0, 10);
    for (RAtomicValue<double>* const level : {&sustain, &smoothing, &reserved})
        Limit(*level, 0, 1);
    for (RAtomicValue<double>* const shape : {&attackShape, &decayShape, &releaseShape})
        Limit(*shape, -1, 1);
}

void RADSR::MakeEnvelope() {
    ++envelopeCount;
    RADSRSettings modulated = *this;
    modulation.ApplyTo(modulated);
    if (customShape)
        MakeCustomEnvelope(modulated);
    else
        MakeStandardEnvelope(modulated);
    computer.BuildFromPoints(envelope);
}

void RADSR::MakeStandardEnvelope(const RADSRSettings& modulated) {
    ends.delay = sampleRate * modulated.delay;
    ends.attack = ends.delay + sampleRate * modulated.attack;
    ends.hold = ends.attack + sampleRate * modulated.hold;
    ends.decay = ends.hold + sampleRate * modulated.decay;
    ends.sustain = ends.decay + sampleRate * sustainSeconds;
    ends.release = ends.sustain + sampleRate * modulated.release;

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
    append(0, 0, -modulated.attackShape, 0, 0);
    if (ends.delay > 0)
        append(ends.delay, 0, -modulated.attackShape, modulated.smoothing, modulated.smoothing);
    append(ends.attack, 1, modulated.decayShape, modulated.smoothing, modulated.smoothing);
    if (ends.hold > ends.attack)
        append(ends.hold, 1, modulated.decayShape, modulated.smoothing, modulated.smoothing);
    if (modulated.sustain != 1) append(ends.decay, modulated.sustain, 0, modulated.smoothing, 0);
    append(ends.sustain, modulated.sustain, modulated.releaseShape, 0, 0);
    append(ends.release, 0, 0, 0, 0);
    envelope.minX = 0;
    envelope.maxX = ends.release;
}

void RADSR::MakeCustomEnvelope(const RADSRSettings& modulated) {
    const double attackLength = sampleRate * modulated.attack;
    const double releaseLength = sampleRate * modulated.release;
    ends.delay = 0;
    ends.attack = ends.hold = ends.decay = attackLength;
    ends.sustain = ends.decay + sampleRate * sustainSeconds;
    ends.release = ends.sustain + releaseLength;

    envelope = envelopeAttack;
    for (REnvelopePoint& point : envelope.points)
        point.x *= attackLength;
    envelope.minX = 0;
    envelope.maxX = ends.release;

    std::vector<REnvelopePoint>& endPoints = customRelease.points;
    customRelease = envelopeRelease;
    for (REnvelopePoint& point : endPoints)
        point.x = ends.sustain + point.x * releaseLength;
    if (!envelope.points.empty() && !endPoints.empty() && endPoints[0].y != 0) {
        const double factor = envelope.points.back().y / endPoints[0].y;
        customRelease.minY *= factor;
        customRelease.maxY *= factor;
        for (REnvelopePoint& point : endPoints)
            point.y *= factor;
    }
    customRelease.StretchValues();
    envelope.points.insert(envelope.points.end(), endPoints.begin(), endPoints.end());
    envelope.ValidatePoints();
}

void RADSR::Store(const RStoreContext& context) {
    context.Store("Attack", attack);
    context.Store("Release", release);
    context.Store("CustomShape", customShape, false);
    // Drawn curves are stored also while they aren't in use. Missing ones are as in a new envelope.
    static const RADSR newADSR;
    const auto storeCurve = [&](const RString& name, REnvelope& curve, const REnvelope& newCurve) {
        if (context.saving && !customShape && RCopyLocked(curve, lock) == newCurve) return;
        curve.Store(context.GetSubItem(name), lock);
        if (!context.saving && curve.points.empty()) curve = newCurve;
    };
    storeCurve("EnvelopeAttack", envelopeAttack, newADSR.envelopeAttack);
    storeCurve("EnvelopeRelease", envelopeRelease, newADSR.envelopeRelease);
    // Hosts know these parameters even while the drawn curves replace them.
    context.Store("Delay", delay);
    context.Store("Hold", hold);
    context.Store("Decay", decay);
    context.Store("AttackShape", attackShape);
    context.Store("DecayShape", decayShape);
    context.Store("ReleaseShape", releaseShape);
    context.Store("Sustain", sustain);
    context.Store("Smoothing", smoothing);
    context.Store("Reserved", reserved, 0.5);
    if (!context.saving) ComputeEnvelope();
}

// Moves a note to the same position in a changed curve. Otherwise, a held note would jump to another level if
// the attack time changes, and a finished note would be heard again if the release time gets longer.
void RADSR::UpdatePosition(PlayState& state) const noexcept {
    if (state.ends == ends) return;
    const Ends old = std::exchange(state.ends, ends);
    double oldStart = 0;
    double start = 0;
    for (double Ends::*const part :
         {&Ends::delay, &Ends::attack, &Ends::hold, &Ends::decay, &Ends::sustain, &Ends::release}) {
        if (state.position < old.*part) {
            state.position =
                start + (state.position - oldStart) / (old.*part - oldStart) * (ends.*part - start);
            return;
        }
        oldStart = old.*part;
        start = ends.*part;
    }
    state.position = std::max(state.position, ends.release);
}

void RADSR::Trigger(PlayState& state, double start) noexcept {
    UpdatePosition(state);
    state.holdCounter = heldForever;
    if (state.position < ends.hold) return;
    if (state.position >= ends.release) {
        state.position = start;
        return;
    }
    // Find the position in the attack that has the current level, by bisection.
    const double level = computer.GetValue(state.position);
    double low = ends.delay;
    double high = ends.attack;
    for (int halving = 0; halving < 20; ++halving) {
        const double middle = (low + high) / 2;
        (level > computer.GetValue(middle) ? low : high) = middle;
    }
    state.position = (low + high) / 2;
}

void RADSR::Release(PlayState& state, double delaySteps) const noexcept {
    UpdatePosition(state);
    if (state.position < ends.sustain)
        state.holdCounter = delaySteps - std::max(0.0, ends.decay - state.position);
}

double RADSR::Step(PlayState& state, double step) noexcept {
    const double level = GetLevel(state);
    if (state.position < ends.decay || state.position >= ends.sustain)
        state.position += step;
    else if (state.holdCounter >= 1)
        state.holdCounter -= 1;
    else
        state.position = ends.sustain;
    return level;
}
