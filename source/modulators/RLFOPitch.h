#pragma once

#include <memory>

#include "dsp/followers/RNoteQuantizer.h"
#include "dsp/spectrum/RPitchDetectorFFT.h"
#include "modulators/RHeardSound.h"
#include "modulators/RLFOSettings.h"
#include "values/RLiveValue.h"

// The mode of a modulator that follows a melody.
class RLFOPitch {
public:
    void Prepare(double newSampleRate);
    double Process(const RLFOSettings& settings, const RHeardSound& sound);  // from 0 to 1

    RLiveValue<bool> isAutoTuned = false;  // pulls the melody to the nearest notes before it counts

private:
    void FollowSettings(const RLFOSettings& settings);

    std::unique_ptr<RPitchDetectorFFT> detector;
    RNoteQuantizer quantizer;
    double accuracy = -1;  // that the detector has
    double level = 0.5;
};
