#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "adapter/RBands.h"
#include "adapter/RGainGlide.h"
#include "adapter/RMixSettings.h"
#include "adapter/RSoundListener.h"
#include "dsp/crossovers/RCrossover.h"
#include "plugin/processing/RChannelLayout.h"

// The sound of the bands:
//
//     input --> crossover --> gain, panorama --> effect --wet--> sum --> gain --> output
//                                          \-------------dry----/
//
// All of it happens with the plug-in's data lock held.
class RBandMixer {
public:
    RBandMixer(RBands& mixedBands, RMixSettings& mixSettings) : bands(mixedBands), settings(mixSettings) {}

    // A crossover, and what it is for. It takes long to make: see RAudioPlugin::MakeReady.
    struct Splitter {
        Splitter() = default;
        Splitter(RCrossoverKind newKind, int32_t newChannelCount, double newSampleRate);
        bool Fits(RCrossoverKind otherKind, int32_t otherChannelCount,
                  double otherSampleRate) const noexcept {
            return crossover && kind == otherKind && channelCount == otherChannelCount &&
                   sampleRate == otherSampleRate;
        }

        RCrossoverKind kind{};
        int32_t channelCount = 0;
        double sampleRate = 0;
        std::shared_ptr<RCrossover> crossover;
    };
    void Exchange(Splitter& made) noexcept { std::swap(splitter, made); }

    // --- These take memory -------------------------------------------------------------------------------
    // Begins with silence, and with all settings as they are then.
    void Prepare(const RChannelLayout& newLayout, double newSampleRate);

    // --- On the audio thread, too ------------------------------------------------------------------------
    // After a change of the limits, the number of bands or the slope. Another kind of crossover needs
    // Prepare.
    void UpdateCrossover();
    void Reset(bool keepsFrozen);  // likewise

    // Tables of channels are laid out as RChannelLayout says; the outputs are silent before.
    void Process(const RHostTime& time, const float* const* inputs, float* const* outputs, int32_t frames);
    // Gives a channel that takes no way through the bands the phase of their sum. It is not oversampled where
    // they are.
    void ProcessBypassed(int32_t channel, float* samples, int32_t frames, int32_t oversampling) {
        splitter.crossover->ProcessBypassed(channel, samples, frames, oversampling);
    }

    int32_t GetLatency() const noexcept;  // in frames

    RSoundListener* listener = nullptr;

private:
    // So many frames are computed at once, so that they stay in a near cache.
    static constexpr int32_t maximalRun = 256;

    // Where the sound of a band is to go.
    struct Targets {
        double gain, panorama, wet, dry, expanded;
    };
    Targets GetTargets(int32_t band);
    void JumpToSettings();

    void ProcessRun(const RHostTime& time, int32_t frames);
    void JoinInterruptedBands();
    void SplitBands(int32_t frames);
    void ExpandBands(int32_t frames);
    void ProcessBand(int32_t band, const RHostTime& time, int32_t frames);
    void Hear(int32_t place, const float* const* sound, int32_t frames) const;

    RBands& bands;
    RMixSettings& settings;

    Splitter splitter;
    RChannelLayout layout;
    size_t channelCount = 0;
    double sampleRate = 0;
    bool isNew = true;  // no sound yet: nothing to glide from

    RDecibelGain inputGain;
    RDecibelGain outputGain;
    RGainGlide output;
    // With those that are gone and still fade out.
    int32_t soundingCount = 0;

    // Of the present run. Side-chains are not for the bands.
    std::array<const float*, RChannelLayout::groupStride> inputs{};
    RChannelPointers outputs{};
    std::vector<float> memory;
    RChannelPointers wholeSpectrum{};
    RChannelPointers effectOutputs{};
};
