#include "modulators/RLFOPitch.h"

#include <algorithm>
#include <cmath>

#include "values/RLogFrequency.h"

using enum RLFOSettings::Name;

void RLFOPitch::Prepare(double newSampleRate) {
    detector = std::make_unique<RPitchDetectorFFT>();
    detector->Prepare(newSampleRate);
    quantizer = {};
    quantizer.sampleRate = newSampleRate;
    accuracy = -1;
    level = 0.5;
}

void RLFOPitch::FollowSettings(const RLFOSettings& settings) {
    const double wanted = std::clamp(settings.Get(PitchAccuracy), 0.0, 1.0);
    if (wanted != accuracy) {
        accuracy = wanted;
        // How much of its frames overlaps.
        detector->Configure(0.995 - 0.295 * (1 - accuracy) * (1 - accuracy));
    }
    const double threshold = settings.Get(PitchThreshold);
    detector->levelThreshold = threshold * threshold;
    detector->minFrequency = RFromLogFrequency(settings.Get(PitchMinFrequencyRec));
    detector->maxFrequency = RFromLogFrequency(settings.Get(PitchMaxFrequencyRec));
    detector->confirmTime = std::clamp(settings.Get(PitchStabilization), 0.0, 10.0);
    detector->smoothing = std::clamp(settings.Get(PitchSpeed), 0.0, 1.0);
    quantizer.speed = std::clamp(settings.Get(PitchAutoTuneSpeed), 0.0, 1.0);
    quantizer.depth = std::clamp(settings.Get(PitchAutoTuneDepth), 0.0, 1.0);
}

double RLFOPitch::Process(const RLFOSettings& settings, const RHeardSound& sound) {
    FollowSettings(settings);
    if (!sound.channels.empty()) detector->Process(sound.channels[0], sound.frames);
    double frequency = detector->GetDetectedFrequency();
    if (isAutoTuned) frequency = quantizer.Process(frequency, sound.frames);
    if (frequency < 20) return level;  // there was no note yet

    const double octaves = settings.Get(PitchShiftOctaves) + settings.Get(PitchShiftSemitones) / 12 +
                           settings.Get(PitchShiftCents) / 1200;
    double lowest = settings.Get(PitchMinFrequency);
    double highest = settings.Get(PitchMaxFrequency);
    if (highest <= lowest) {
        lowest = RToLogFrequency(20);
        highest = RToLogFrequency(20000);
    }
    const double pitch = RToLogFrequency(frequency) + octaves * std::log10(2);
    return level = std::clamp((pitch - lowest) / (highest - lowest), 0.0, 1.0);
}
