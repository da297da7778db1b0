#pragma once

#include <array>
#include <cstdint>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/filters/REqualizerProcessor.h"
#include "values/RStoreContext.h"

// Frequencies are in Hz. A cut at 20 Hz or 20 kHz is off.
struct RDetectorSideChainSettings {
    void Store(const RStoreContext& context);

    bool enabled = false;  // enables the cuts below minFrequency and above maxFrequency
    double minFrequency = 20;
    double maxFrequency = 20000;
    double minQ = 0.707;
    double maxQ = 0.5;
    bool psychoAcousticPrefiltering = false;  // weights frequencies roughly like the ear
    bool threePhaseFiltering = false;         // outputs the magnitude without the ripple of the waveform
    bool equalizerEnabled = false;
};

// Designs a filter that weights frequencies roughly like the ear: less bass, more treble.
RBiquadCascade<4> RDesignSideChainPrefilter(double sampleRate);

// Designs two all-pass filters whose outputs differ by 90 degrees in phase from 100 Hz up, so that the larger
// of their magnitudes follows the level of a sound without its ripple.
std::array<RBiquadCascade<4>, 2> RDesignAllpassBank(double sampleRate);

// Filters the sound for a level detector.
//
//     detector.settings.equalizerEnabled = true;
//     detector.Prepare(sampleRate);  // after every change of the settings
//     if (detector.IsFilteringActive()) detector.Process(channels[i], input, output, count);
//
// The lock of the equalizer guards everything here. Prepare and SetCutFilters take it; hold it for Process.
class RDetectorEqualizer {
public:
    // The filter memory of one channel. A new one starts from silence.
    struct Channel {
        RBiquadCascade<4>::Filters prefilter;
        RBiquadCascade<1>::Filters lowPass;
        RBiquadCascade<1>::Filters highPass;
        REqualizerProcessor::Channel equalizer;
        std::array<RBiquadCascade<4>::Filters, 2> allPasses;
    };

    void Prepare(double sampleRate);
    void SetCutFilters(double sampleRate);  // enough if only the cuts have changed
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
