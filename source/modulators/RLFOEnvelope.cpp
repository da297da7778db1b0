#include "modulators/RLFOEnvelope.h"

#include <algorithm>
#include <cmath>

#include "dsp/filters/RFilter.h"

using enum RLFOSettings::Name;

void RLFOEnvelope::Prepare(double newSampleRate) {
    sampleRate = newSampleRate;
    adsr.sampleRate = sampleRate;
    adsr.ComputeEnvelope();
    ResetSound();
}

void RLFOEnvelope::ResetSound() noexcept {
    note = {};
    isOpen = false;
    power = 0;
}

// The mean power opens and closes the gate. The thresholds are displayed as levels, but compared with the
// power itself, because stored settings rely on that.
RLFOEnvelope::Gate RLFOEnvelope::UpdateGate(const RLFOSettings& settings, const RSoundBlock& sound) {
    const double window = settings.Get(EnvelopeRMSLength) * sampleRate;
    const double decay = window > 0 ? std::exp(-1 / window) : 0;
    const double on = settings.Get(EnvelopeThresholdOn);
    const double off = settings.Get(EnvelopeThresholdOff);
    Gate gate{isOpen, 0};
    for (int32_t frame = 0; frame < sound.frames; ++frame) {
        double sum = 0;
        for (const float* const channel : sound.channels)
            sum += static_cast<double>(channel[frame]) * channel[frame];
        power = decay * power + ((1 - decay) * sum + RAudioFilters::denormalGuard);
        if (gate.isOpen ? power < off : power > on) gate = {!gate.isOpen, frame};
    }
    return gate;
}

double RLFOEnvelope::Process(const RLFOSettings& settings, const RSoundBlock& sound, RLFONotes& notes) {
    adsr.UpdateIfPending();
    Gate gate{notes.IsOpen(), sound.frames};  // notes come at the start of this step, after the sound
    bool isTriggered = notes.TakeOpening();
    if (source == RLFOEnvelopeMode::Audio) {
        gate = UpdateGate(settings, sound);
        isTriggered = gate.isOpen && !isOpen;
    }

    // Blocks are shorter than the sustain part of the curve, so a held note can't skip that part.
    adsr.Step(note, gate.frame);
    if (isTriggered) adsr.Trigger(note);
    if (!gate.isOpen && (isOpen || isTriggered)) adsr.Release(note);
    isOpen = gate.isOpen;
    adsr.Step(note, sound.frames - gate.frame);
    return std::clamp(adsr.GetLevel(note), 0.0, 1.0);
}

void RLFOEnvelope::Reset() {
    source = RLFOEnvelopeMode::Audio;
    isProjected = false;
    RXMLItem defaults;
    RADSR().Store(RStoreContext::Save(defaults));
    adsr.Store(RStoreContext::Load(defaults));
}

void RLFOEnvelope::Store(const RStoreContext& context) {
    // Old settings with drawn curves lack the fields that these replace, so all get their defaults first.
    if (!context.saving) static_cast<RADSRSettings&>(adsr) = {};
    adsr.Store(context.GetSubItem("MIDIEnvelope"));
    const RStoreContext gate = context.GetSubItem("AudioEnvelope");
    gate.StoreAlways("Threshold", source, RLFOEnvelopeMode::Audio);
    gate.Store("Project", isProjected, true);
}
