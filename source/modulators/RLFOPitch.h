#pragma once

#include <array>
#include <memory>

#include "dsp/followers/RNoteQuantizer.h"
#include "dsp/spectrum/RPitchDetectorFFT.h"
#include "modulators/RLFOSettings.h"
#include "modulators/RSoundBlock.h"
#include "values/RAtomicValue.h"

// The modulator mode that follows the pitch of a melody.
class RLFOPitch {
public:
    // With different phases, from 0 to 1, several modulators do their analysis at different times.
    explicit RLFOPitch(double workPhase) : phase(workPhase) {}

    void Prepare(double newSampleRate);
    double Process(const RLFOSettings& settings, const RSoundBlock& sound);  // from 0 to 1
    void ResetSound() noexcept;

    RAtomicValue<bool> isAutoTuned = false;  // moves the pitch towards the nearest notes

private:
    void ApplySettings(const RLFOSettings& settings);
    double Map(const RLFOSettings& settings, double frequency) const;

    const double phase;
    std::unique_ptr<RPitchDetectorFFT> detector;
    RNoteQuantizer quantizer;
    double accuracy = -1;           // set in the detector
    std::array<double, 2> range{};  // of log frequencies, set in the detector
    double level = 0.5;
};
