#include "modulators/RLFOPitch.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "values/RLogFrequency.h"

using enum RLFOSettings::Name;

void RLFOPitch::Prepare(double newSampleRate) {
    detector = std::make_unique<RPitchDetectorFFT>();
    detector->phase = phase;
    detector->Prepare(newSampleRate);
    quantizer.sampleRate = newSampleRate;
    accuracy = -1;
    range.fill(-1);
    ResetSound();
}

void RLFOPitch::ResetSound() noexcept {
    if (detector) detector->Reset();
    quantizer.Reset();
    level = 0.5;
}

void RLFOPitch::ApplySettings(const RLFOSettings& settings) {
    const double newAccuracy = std::clamp(settings.Get(PitchAccuracy), 0.0, 1.0);
    if (newAccuracy != accuracy) {
        accuracy = newAccuracy;
        detector->Configure(0.995 - 0.295 * (1 - accuracy) * (1 - accuracy));  // overlap of the frames
    }
    const std::array newRange{settings.Get(PitchMinFrequencyRec), settings.Get(PitchMaxFrequencyRec)};
    if (std::exchange(range, newRange) != newRange) {
        detector->minFrequency = RFromLogFrequency(range[0]);
        detector->maxFrequency = RFromLogFrequency(range[1]);
    }
    const double threshold = settings.Get(PitchThreshold);
    detector->levelThreshold = threshold * threshold;
    detector->confirmTime = std::clamp(settings.Get(PitchStabilization), 0.0, 10.0);
    detector->smoothing = std::clamp(settings.Get(PitchSpeed), 0.0, 1.0);
    quantizer.speed = std::clamp(settings.Get(PitchAutoTuneSpeed), 0.0, 1.0);
    quantizer.depth = std::clamp(settings.Get(PitchAutoTuneDepth), 0.0, 1.0);
}

double RLFOPitch::Process(const RLFOSettings& settings, const RSoundBlock& sound) {
    ApplySettings(settings);
    if (!sound.channels.empty()) detector->Process(sound.channels[0], sound.frames);
    double frequency = detector->GetDetectedFrequency();
    if (isAutoTuned) frequency = quantizer.Process(frequency, sound.frames);
    if (frequency >= 20) level = Map(settings, frequency);  // else there was no note yet
    return level;
}

double RLFOPitch::Map(const RLFOSettings& settings, double frequency) const {
    const double octaves = settings.Get(PitchShiftOctaves) + settings.Get(PitchShiftSemitones) / 12 +
                           settings.Get(PitchShiftCents) / 1200;
    double lowest = settings.Get(PitchMinFrequency);
    double highest = settings.Get(PitchMaxFrequency);
    constexpr double smallestRange = 1e-9;  // files round both ends
    if (highest - lowest < smallestRange) {
        lowest = RToLogFrequency(20);
        highest = RToLogFrequency(20000);
    }
    const double pitch = RToLogFrequency(frequency) + octaves * std::log10(2);
    return std::clamp((pitch - lowest) / (highest - lowest), 0.0, 1.0);
}
