#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <memory>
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
// Each part plays as late as it can: when one of its parameters is about to change, or at the end of a run.
// So only what moves is computed in small steps, and all the rest in one piece:
//
//     mixer.Process(time, inputs, outputs, 32);
//     mixer.PlayUntilNow(0); feedback = 0.5;     // of the first band, after 32 frames
//     mixer.Process(time, inputs + 32, outputs + 32, 32);
//     mixer.CompleteOutputs();
//
// All of it happens with the plug-in's data lock held.
class RBandMixer {
public:
    // The listener may be another one at any time, or null.
    RBandMixer(RBands& mixedBands, RMixSettings& mixSettings, RSoundListener* const& soundListener)
        : bands(mixedBands), settings(mixSettings), listener(soundListener) {}

    // What parameters belong to: the band of this number, or one of these.
    enum Part : int32_t { Crossover = RBands::maximalCount, Everything };

    // A crossover, and what it is for. It takes long to make: see RAudioPlugin::MakeReady.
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
    void Exchange(Splitter& made) noexcept { std::swap(splitter, made); }

    // --- These take memory -------------------------------------------------------------------------------
    // Begins with silence, and with all settings as they are then.
    void Prepare(const RChannelLayout& newLayout, double newSampleRate);

    // --- On the audio thread, too ------------------------------------------------------------------------
    // After a change of the limits, the number of bands or the slope. Another kind of crossover needs
    // Prepare.
    void UpdateCrossover();
    void Reset(bool keepsFrozen);  // likewise

    // As RCarriedProcessing says, which also says how long the buffers stay.
    void Process(const RHostTime& time, const float* const* inputs, float* const* outputs, int32_t frames);
    void PlayUntilNow(int32_t part);
    void CompleteOutputs();
    // Gives a channel that takes no way through the bands the phase of their sum. It is not oversampled where
    // they are.
    void ProcessBypassed(int32_t channel, float* samples, int32_t frames, int32_t oversampling) {
        splitter.crossover->ProcessBypassed(channel, samples, frames, oversampling);
    }

    int32_t GetLatency() const noexcept;  // in frames

private:
    // So many frames are computed at once at most, so that they stay in a near cache.
    static constexpr int32_t maximalRun = 256;

    // Where the sound of a band is to go.
    struct Targets {
        double gain, panorama, wet, dry, expanded;
    };
    Targets GetTargets(int32_t band);
    void JumpToSettings();

    RHostTime GetTime(const RHostTime& time, int32_t frame) const noexcept;  // so many frames later
    void BeginRun(const RHostTime& time);
    void JoinInterruptedBands();
    // All of these until a frame of the run.
    void SplitBands(int32_t end);
    void ExpandBands(int32_t end);
    void PlayBand(int32_t band, int32_t end);
    void MixBands(int32_t end);
    void HearGainReduction() const;
    // Calls work(frame, count) for the frames up to the end: for all at once, or for parts in which each of
    // the gains goes on evenly. Their places don't depend on the length of the blocks.
    struct Goal {
        const RGainGlide& gain;
        double target;
    };
    template <class Work>
    void ForEachStep(int32_t first, int32_t end, std::initializer_list<Goal> goals, const Work& work) const;

    RBands& bands;
    RMixSettings& settings;
    RSoundListener* const& listener;  // of the bands, and of what goes out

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

    // The present run. Side-chains are not for the bands.
    struct {
        RHostTime time;
        std::array<const float*, RChannelLayout::groupStride> inputs{};
        RChannelPointers outputs{};
        int32_t frames = 0;  // that are there; 0: it has not begun
        int32_t split = 0;   // so far
        int32_t mixed = 0;
    } run;
    int32_t framesInGrid = 0;  // before it, since the last place where a whole run begins
    std::vector<float> memory;
    RChannelPointers wholeSpectrum{};
};
