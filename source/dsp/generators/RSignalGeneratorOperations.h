#pragma once

#include <array>
#include <cstdint>

#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "values/RStoreContext.h"

// The operations with which a signal generator reshapes its waveform: they shift and bend the cycle in time,
// add faster copies of it, and bend its values. All cycles have RSignalGeneratorShapes::cycleLength points.
struct RSignalGeneratorOperations {
    static constexpr int32_t firstHarmonic = 2;
    static constexpr int32_t harmonicCount = 7;

    RSignalGeneratorOperations();

    // Switches all operations off. The curves are kept.
    void ResetSettings();

    // Applies all operations except for the value curve, in place. Both functions overwrite the scratch cycle
    // and the computer that they are given.
    void ApplyOperations(float* cycle, float* scratch, REnvelopeComputer& computer) const;
    void ApplyValueCurve(float* cycle, REnvelopeComputer& computer) const;

    void Store(const RStoreContext& context);

    // From -1 to 1. 0 has no effect.
    RAtomicValue<double> phase = 0;     // in cycles
    RAtomicValue<double> skew = 0;      // stretches the middle of the cycle, or its ends
    RAtomicValue<double> fullSkew = 0;  // stretches its start, or its end
    RAtomicValue<double> halve = 0;     // moves the middle of the cycle

    // Copies of the waveform that run 2 to 8 times as fast.
    std::array<RAtomicValue<double>, harmonicCount> harmonics{};       // their amplitudes, -1 to 1
    std::array<RAtomicValue<double>, harmonicCount> harmonicPhases{};  // in cycles

    RAtomicValue<bool> transformEnable = false;
    RAtomicValue<bool> amplitudeTransformEnable = false;
    REnvelope transform;           // maps the position in the new cycle, 0 to 1, to that in the old one
    REnvelope amplitudeTransform;  // maps old values to new ones, -1 to 1
};
