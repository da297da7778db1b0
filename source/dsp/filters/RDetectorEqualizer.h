#pragma once

#include <array>
#include <cstdint>

#include "dsp/filters/RBiquadCascade.h"
#include "dsp/filters/REqualizerProcessor.h"
#include "values/RStoreContext.h"

// The settings of RDetectorEqualizer, as songs hold them.
struct RDetectorSideChainSettings {
    void Store(const RStoreContext& context);

    RAtomicValue<bool> weightingEnabled = false;  // less bass and more treble, roughly as the ear hears them
    bool cutsEnabled = false;     // the high-pass at minFrequency and the low-pass at maxFrequency
    double minFrequency = 20;     // in Hz; at 20 Hz, the high-pass is off
    double maxFrequency = 20000;  // in Hz; at 20 kHz, the low-pass is off
    double minQ = 0.707;
    double maxQ = 0.5;
    RAtomicValue<bool> equalizerEnabled = false;
    RAtomicValue<bool> magnitudeEnabled = false;  // outputs the level of the wave instead of its oscillation
};

// Filters the input of an envelope follower, so that the user can choose what it follows, such as only the
// bass drum. The stages are in series, and each one can be off:
//
//     weighting --> low-pass --> high-pass --> equalizer --> magnitude
//
//     detector.settings.equalizerEnabled = true;
//     detector.Prepare(sampleRate);  // after every change of the settings
//     if (detector.IsFilteringActive()) detector.Process(channels[i], input, output, count);
//
// The audio thread calls Process while editors change the settings. The owner sets `equalizer.lock`, which
// guards everything here: Prepare and SetCutFilters take it, and callers hold it for all the rest.
class RDetectorEqualizer {
public:
    // The filter memory of one channel. A new one starts from silence.
    struct Channel {
        RBiquadCascade<4>::Filters weighting;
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

    RBiquadCascade<4> weighting;
    RBiquadCascade<1> lowPass{{}, 0};  // a cut that is off has no stage
    RBiquadCascade<1> highPass{{}, 0};
    std::array<RBiquadCascade<4>, 2> allPasses;
};

// Designs the filters of the weighting.
RBiquadCascade<4> RDesignWeighting(double sampleRate);

// Designs two all-passes whose outputs are 90 degrees apart from 100 Hz up, like sine and cosine. One of them
// is always near its peak, so the larger magnitude of both follows the level without the ripple of the wave.
std::array<RBiquadCascade<4>, 2> RDesignAllpassBank(double sampleRate);
