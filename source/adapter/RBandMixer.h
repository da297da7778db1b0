#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "adapter/RBands.h"
#include "adapter/RGainGlide.h"
#include "adapter/RMixSettings.h"
#include "adapter/RSoundListener.h"
#include "dsp/crossovers/RCrossover.h"
#include "plugin/processing/RChannelLayout.h"

// Splits the sound into bands, processes these, and mixes them:
//
//     input --> crossover --> gain, panorama --> effect --wet--> sum --> gain --> output
//                                          \-------------dry----/
//
// Each part is computed as late as possible: when one of its parameters is about to change, or at the end of
// a run. So only what moves is computed in small steps, and all the rest in one piece:
//
//     mixer.Process(time, inputs, outputs, 32);
//     mixer.PlayUntilNow(0); feedback = 0.5;  // of the first band, after 32 frames
//     mixer.Process(nextTime, nextInputs, nextOutputs, 32);
//     mixer.CompleteOutputs();
//
// Hold the plug-in's data lock during all calls.
class RBandMixer {
public:
    // The listener may change at any time, and may be null.
    RBandMixer(RBands& mixedBands, RMixSettings& mixSettings, RSoundListener* const& soundListener)
        : bands(mixedBands), settings(mixSettings), listener(soundListener) {}

    // The part of the sound that a parameter changes: the band with this number, or one of these.
    enum Part : int32_t { Crossover = RBands::maximalCount, Everything };

    // A crossover, and the setup that it is for. It takes long to create: see RAudioPlugin::MakeReady.
    struct Splitter {
        Splitter() = default;
        Splitter(RCrossoverKind newKind, const RChannelLayout& layout, double newSampleRate);
        bool Fits(RCrossoverKind otherKind, const RChannelLayout& layout,
                  double otherSampleRate) const noexcept {
            return crossover && kind == otherKind && channelCount == layout.channelCount &&
                   processedCount == layout.processedCount && sampleRate == otherSampleRate;
        }

        RCrossoverKind kind{};
        int32_t channelCount = 0;
        int32_t processedCount = 0;
        double sampleRate = 0;
        std::shared_ptr<RCrossover> crossover;
    };
    void Exchange(Splitter& other) noexcept { std::swap(splitter, other); }

    // --- These allocate ----------------------------------------------------------------------------------
    // Clears the sound. All gains begin with the settings of the next block, instead of gliding to them.
    void Prepare(const RChannelLayout& newLayout, double newSampleRate);

    // --- On the audio thread, too ------------------------------------------------------------------------
    // Call after changing the limits, the band count or the slope. Another kind of crossover needs Prepare.
    void UpdateCrossover();
    void Reset(bool keepsFrozen);  // clears the sound, but may keep frozen loops

    // See REffectProcessing, also for how long the buffers must stay valid.
    void Process(const RHostTime& time, const float* const* inputs, float* const* outputs, int32_t frames);
    void PlayUntilNow(int32_t part);
    void CompleteOutputs();
    // Gives a channel that bypasses the bands the phase of their sum. `oversampling` is the factor of the
    // bands; this channel isn't oversampled.
    void ProcessBypassed(int32_t channel, float* samples, int32_t frames, int32_t oversampling) {
        splitter.crossover->ProcessBypassed(channel, samples, frames, oversampling);
    }

    int32_t GetLatency() const noexcept;  // in frames

private:
    // The most frames that are computed at once, so that they stay in the CPU's nearest cache.
    static constexpr int32_t maximalRun = 256;

    // The values towards which the gains of a band glide.
    struct Targets {
        double gain, panorama, wet, dry, expanded;
    };
    Targets GetTargets(int32_t band);
    void JumpToSettings();

    RHostTime GetTime(const RHostTime& time, int32_t frame) const noexcept;  // this many frames later
    void BeginRun(const RHostTime& time);
    void JoinInterruptedBands();
    // These process everything up to a frame of the run.
    void SplitBands(int32_t end);
    void ExpandBands(int32_t end);
    void PlayBand(int32_t band, int32_t end);
    void MixBands(int32_t end);
    void ReportGainReduction() const;

    RBands& bands;
    RMixSettings& settings;
    RSoundListener* const& listener;  // gets the sound of the bands, and the output

    Splitter splitter;
    RChannelLayout layout;
    size_t channelCount = 0;
    double sampleRate = 0;
    bool isNew = true;  // no sound yet: nothing to glide from

    RDecibelGain inputGain;
    RDecibelGain outputGain;
    RGainGlide output;
    // Includes removed bands that still fade out.
    int32_t activeCount = 0;

    // The current run. The bands don't use side-chains.
    struct {
        RHostTime time;
        std::array<const float*, RChannelLayout::groupStride> inputs{};
        RChannelPointers outputs{};
        int32_t frames = 0;       // received so far; 0: it has not begun
        int32_t splitFrames = 0;  // split into bands so far
        int32_t mixedFrames = 0;
    } run;
    int32_t framesInGrid = 0;  // before the run, since the last multiple of maximalRun
    std::vector<float> memory;
    RChannelPointers fullSpectrum{};
};
