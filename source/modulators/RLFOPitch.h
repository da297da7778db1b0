#pragma once

#include <array>
#include <memory>

#include "dsp/followers/RNoteQuantizer.h"
#include "dsp/spectrum/RPitchDetectorFFT.h"
#include "modulators/RHeardSound.h"
#include "modulators/RLFOSettings.h"
#include "values/RLiveValue.h"

// The mode of a modulator that follows a melody.
class RLFOPitch {
public:
    // Modulators with other phases, from 0 to 1, have their work at other times.
    explicit RLFOPitch(double workPhase) : phase(workPhase) {}

    void Prepare(double newSampleRate);
    double Process(const RLFOSettings& settings, const RHeardSound& sound);  // from 0 to 1
    void ForgetSound() noexcept;

    RLiveValue<bool> isAutoTuned = false;  // pulls the melody to the nearest notes before it counts

private:
    void FollowSettings(const RLFOSettings& settings);
    double Map(const RLFOSettings& settings, double frequency) const;

    const double phase;
    std::unique_ptr<RPitchDetectorFFT> detector;
    RNoteQuantizer quantizer;
    double accuracy = -1;           // that the detector has
    std::array<double, 2> range{};  // of log frequencies, that it has
    double glideFrames = 1;
    double target = 0.5;
    double level = 0.5;  // on its way there
};
