#pragma once

#include <array>
#include <cstdint>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/filters/REqualizerProcessor.h"
#include "values/RStoreContext.h"

// Frequencies in Hz. At 20 Hz and at 20 kHz nothing is cut.
struct RDetectorSideChainSettings {
    void Store(const RStoreContext& context);

    bool enabled = false;  // the cuts
    double minFrequency = 20;
    double maxFrequency = 20000;
    double minQ = 0.707;
    double maxQ = 0.5;
    bool psychoAcousticPrefiltering = false;  // hears about as the ear does
    bool threePhaseFiltering = false;         // gives the magnitude, without the ripple of the wave
    bool equalizerEnabled = false;
};

// Lets a detector hear about as the ear does: little of the depths, more of the heights.
RBiquadCascade<4> RDesignSideChainPrefilter(double sampleRate);

// Two all-pass filters whose outputs are a quarter turn apart from 100 Hz up, so that the larger of their
// magnitudes follows the level of a sound without its ripple.
std::array<RBiquadCascade<4>, 2> RDesignAllpassBank(double sampleRate);

// What a level detector hears of a sound.
//
//     detector.settings.equalizerEnabled = true;
//     detector.Prepare(sampleRate);  // after every change of the settings
//     if (detector.IsFilteringActive()) detector.Process(channels[i], input, output, count);
//
// The lock of the equalizer guards all of it.
class RDetectorEqualizer {
public:
    // What hearing one channel remembers. A new one begins from silence.
    struct Channel {
        RBiquadCascade<4>::Filters prefilter;
        RBiquadCascade<1>::Filters lowPass;
        RBiquadCascade<1>::Filters highPass;
        REqualizerProcessor::Channel equalizer;
        std::array<RBiquadCascade<4>::Filters, 2> allPasses;
    };

    void Prepare(double sampleRate);
    void SetCutFilters(double sampleRate);  // enough when only a cut changed
    bool IsFilteringActive() const noexcept;
    void Process(Channel& channel, const float* in, float* out, int32_t count) const;  // `out` may be `in`

    RDetectorSideChainSettings settings;
    REqualizerProcessor equalizer;

private:
    void TakeMagnitude(Channel& channel, float* samples, int32_t count) const;

    RBiquadCascade<4> prefilter;
    RBiquadCascade<1> lowPass{{}, 0};  // a cut that is off has no stage
    RBiquadCascade<1> highPass{{}, 0};
    std::array<RBiquadCascade<4>, 2> allPasses;
};
