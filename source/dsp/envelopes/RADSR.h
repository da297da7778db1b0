#pragma once

#include <atomic>

#include "dsp/RMovedNumbers.h"
#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "platform/RLock.h"
#include "values/RStoreContext.h"

struct RADSRSettings {
    // Times in seconds, up to 10.
    double delay = 0;
    double attack = 0.01;
    double hold = 0;
    double decay = 0.01;
    double release = 0.05;
    double sustain = 0.5;    // a level, 0 to 1
    double smoothing = 0;    // of the corners, 0 to 1
    double attackShape = 0;  // curvatures, -1 to 1
    double decayShape = 0;
    double releaseShape = 0;
    double reserved = 0.5;  // changes nothing; songs may have automated it
};

// The envelope of a note: it rises, falls to the level at which it stays while the note is held, and fades
// out.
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
    // Where the parts of the curve end, in samples. The sustain part is short: a held note waits in it.
    struct Ends {
        double delay = 0;
        double attack = 0;
        double hold = 0;
        double decay = 0;
        double sustain = 0;
        double release = 0;

        bool operator==(const Ends&) const = default;
    };

    // Where one note is; the ADSR itself is shared. A new one is at rest.
    struct PlayState {
        double position = 1e50;  // in samples
        double holdCounter = 0;  // how many steps the note is still held
        Ends ends;               // of the curve that the position is on
    };

    RADSR();

    // Notes that sound go on from the same place in the same part of the new curve. It is computed apart: the
    // sound waits only while it takes the place of the old one.
    void ComputeEnvelope();
    // For automation: the audio thread computes the envelope before it goes on.
    void RequestUpdate() noexcept { std::atomic_ref(isUpdatePending).store(true); }
    void UpdateIfPending();
    // Loading computes the envelope too.
    void Store(const RStoreContext& context);

    // A note that still sounds rises again from its present level, and one at rest begins at `start`.
    void Trigger(PlayState& state, double start = 0) noexcept;
    // The note fades out, after so many steps.
    void Release(PlayState& state, double delaySteps = 0) const noexcept;
    double GetLevel(PlayState& state) noexcept {
        FollowChange(state);
        return computer.GetValue(state.position);
    }
    // Gives the level and goes on by so many samples.
    double Step(PlayState& state, double step) noexcept;

    // The whole curve, over samples.
    const REnvelope& GetEnvelope() const noexcept { return envelope; }

    // Instead of all settings but the attack and the release time: two drawn curves, each over its time. The
    // release follows on from where the attack ends.
    bool customShape = false;
    REnvelope envelopeAttack;
    REnvelope envelopeRelease;

    RMovedNumbers<RADSRSettings> moved;

    double sampleRate = 44100;
    RSynchronizer* lock =
        nullptr;  // of the owner, who holds it to use the envelope or to change the drawn ones

private:
    void LimitSettings();
    void MakeEnvelope();
    void MakeStandardEnvelope(const RADSRSettings& heard);
    void MakeCustomEnvelope(const RADSRSettings& heard);

    void Reserve();
    void FollowChange(PlayState& state) const noexcept;

    Ends ends;
    REnvelope envelope;
    REnvelope customEnd;  // the release part while a custom envelope is made
    REnvelopeComputer computer;
    uint32_t madeCount = 0;  // of envelopes so far
    bool isUpdatePending = false;
};
