#pragma once

#include <array>
#include <cstdint>

#include "dsp/RBiquadCascade.h"
#include "dsp/REqualizerProcessor.h"

// Frequencies in Hz. At 20 Hz and at 20 kHz nothing is cut.
struct RDetectorSideChainSettings {
    bool enabled = false;  // the cuts
    double minFrequency = 20;
    double maxFrequency = 20000;
    double minQ = 0.707;
    double maxQ = 0.5;
    bool psychoAcousticPrefiltering = false;  // hears about as the ear does
    bool threePhaseFiltering = false;         // gives the magnitude, without the ripple of the wave
    bool equalizerEnabled = false;
};

// What a level detector hears of a sound.
//
//     detector.settings.equalizerEnabled = true;
//     detector.SetSampleRate(sampleRate);  // after every change of the settings
//     if (detector.IsFilteringActive()) detector.Run(channels[i], input, output, count);
//
// The lock of the equalizer guards all of it.
class RDetectorEqualizer {
public:
    // What hearing one channel remembers. A new one begins from silence.
    struct Channel {
        RBiquadCascade<4>::Filters prefilter;
        RVectorIIRFilter lowPass;
        RVectorIIRFilter highPass;
        REqualizerProcessor::Channel equalizer;
        std::array<RBiquadCascade<4>::Filters, 2> allPasses;
    };

    void SetSampleRate(double sampleRate);
    void SetCutFilters(double sampleRate);  // enough when only a cut changed
    bool IsFilteringActive() const noexcept;
    void Run(Channel& channel, const float* in, float* out, int32_t count) const;  // `out` may be `in`

    RDetectorSideChainSettings settings;
    REqualizerProcessor equalizer;

private:
    void TakeMagnitude(Channel& channel, float* samples, int32_t count) const;

    RBiquadCascade<4> prefilter;
    RAudioFilters::Filter lowPass;
    RAudioFilters::Filter highPass;
    bool lowPassActive = false;
    bool highPassActive = false;
    std::array<RBiquadCascade<4>, 2> allPasses;
};
