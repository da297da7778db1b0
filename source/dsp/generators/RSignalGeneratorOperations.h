#pragma once

#include <array>
#include <cstdint>

#include "dsp/envelopes/REnvelope.h"
#include "dsp/envelopes/REnvelopeComputer.h"
#include "values/RStoreContext.h"

// How a signal generator reshapes its waveform: it shifts and bends the cycle in time, adds faster copies of
// it, and bends its values. All cycles have RSignalGeneratorShapes::cycleLength points.
struct RSignalGeneratorOperations {
    static constexpr int32_t firstHarmonic = 2;
    static constexpr int32_t harmonicCount = 7;

    RSignalGeneratorOperations();

    // Back to doing nothing; the curves stay for the next time.
    void ResetSettings();

    // Everything that moves the waveform in time, in place. The scratch cycles and the computer lose their
    // contents, here and below.
    void ApplyOperations(float* cycle, float* scratchA, float* scratchB, REnvelopeComputer& computer) const;
    void ApplyValueCurve(float* cycle, REnvelopeComputer& computer) const;

    void Store(const RStoreContext& context);

    // From -1 to 1, and 0 does nothing.
    double phase = 0;     // in cycles
    double skew = 0;      // stretches the middle of the cycle, or its ends
    double fullSkew = 0;  // stretches its start, or its end
    double halve = 0;     // moves its middle

    // Copies of the waveform that run 2 to 8 times as fast.
    std::array<double, harmonicCount> harmonics{};       // their amplitudes, -1 to 1
    std::array<double, harmonicCount> harmonicPhases{};  // in cycles

    bool transformEnable = false;
    bool amplitudeTransformEnable = false;
    REnvelope transform;           // from the place in the new cycle, 0 to 1, to the place in the old one
    REnvelope amplitudeTransform;  // from old values to new ones, -1 to 1
};
