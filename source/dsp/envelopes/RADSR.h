#pragma once

#include <atomic>

#include "dsp/RModulatedNumbers.h"
#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "platform/RLock.h"
#include "values/RStoreContext.h"

struct RADSRSettings {
    // Times in seconds, up to 10.
    RAtomicValue<double> delay = 0;
    RAtomicValue<double> attack = 0.01;
    RAtomicValue<double> hold = 0;
    RAtomicValue<double> decay = 0.01;
    RAtomicValue<double> release = 0.05;
    RAtomicValue<double> sustain = 0.5;    // a level, 0 to 1
    RAtomicValue<double> smoothing = 0;    // of the corners, 0 to 1
    RAtomicValue<double> attackShape = 0;  // curvatures, -1 to 1
    RAtomicValue<double> decayShape = 0;
    RAtomicValue<double> releaseShape = 0;
    RAtomicValue<double> reserved = 0.5;  // has no effect, but songs may have automated it
};

// The envelope of notes: it rises, falls to the sustain level while a note is held, and fades out. All notes
// share one RADSR; each has its own PlayState.
//
//     RADSR adsr;
//     adsr.sampleRate = 48000;
//     adsr.ComputeEnvelope();  // again after each change of a setting
//     RADSR::PlayState note;
//     adsr.Trigger(note);
//     level = adsr.Step(note, 1);  // for each sample
//     adsr.Release(note);
class RADSR : public RADSRSettings {
public:
    // The end of each part of the curve, in samples. The sustain part is short: a held note waits in it.
    struct Ends {
        double delay = 0;
        double attack = 0;
        double hold = 0;
        double decay = 0;
        double sustain = 0;
        double release = 0;

        bool operator==(const Ends&) const = default;
    };

    // The state of one note. A new one is at rest.
    struct PlayState {
        double position = 1e50;  // in samples
        double holdCounter = 0;  // number of steps for which the note is still held
        Ends ends;               // of the curve that `position` refers to
    };

    RADSR();

    // Computes the curve from the settings. Playing notes continue at the same relative position in the same
    // part of the new curve. It is computed without the lock, so the audio thread only waits while it
    // replaces the old one.
    void ComputeEnvelope();
    // For automation: makes the audio thread compute the envelope with its next UpdateIfPending.
    void RequestUpdate() noexcept { std::atomic_ref(isUpdatePending).store(true); }
    void UpdateIfPending();
    // Loading also computes the envelope.
    void Store(const RStoreContext& context);

    // Starts a note. If it is still sounding, it rises again from its current level; if it is at rest, it
    // starts at the position `start`, in samples.
    void Trigger(PlayState& state, double start = 0) noexcept;
    // Makes the note fade out after this number of steps, but not before the end of its decay.
    void Release(PlayState& state, double delaySteps = 0) const noexcept;
    double GetLevel(PlayState& state) noexcept {
        UpdatePosition(state);
        return computer.GetValue(state.position);
    }
    // Returns the level, and advances by `step` samples.
    double Step(PlayState& state, double step) noexcept;

    // The whole curve. Its x axis is in samples.
    const REnvelope& GetEnvelope() const noexcept { return envelope; }

    // With `customShape`, two drawn curves replace all settings except for the attack and the release time,
    // which are their lengths. The release curve is scaled to start where the attack curve ends.
    RAtomicValue<bool> customShape = false;
    REnvelope envelopeAttack;
    REnvelope envelopeRelease;

    RModulatedNumbers<RADSRSettings> modulation;

    double sampleRate = 44100;
    // The owner's lock. Hold it while using the envelope or changing the drawn curves.
    RSynchronizer* lock = nullptr;

private:
    void LimitSettings();
    void MakeEnvelope();
    void MakeStandardEnvelope(const RADSRSettings& modulated);
    void MakeCustomEnvelope(const RADSRSettings& modulated);

    void Reserve();
    void UpdatePosition(PlayState& state) const noexcept;

    Ends ends;
    REnvelope envelope;
    REnvelope customRelease;  // the release part, while a custom envelope is being made
    REnvelopeComputer computer;
    uint32_t envelopeCount = 0;  // counts the envelopes so far
    bool isUpdatePending = false;
};
