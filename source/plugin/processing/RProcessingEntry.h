#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <vector>

#include "plugin/midi/RMIDIState.h"
#include "plugin/processing/RAutoGainStage.h"
#include "plugin/processing/RBypassFade.h"
#include "plugin/processing/RCarriedProcessing.h"
#include "plugin/processing/RChannelLayout.h"
#include "plugin/processing/RHostChannels.h"
#include "plugin/processing/RParameterGlides.h"
#include "plugin/processing/RTimeline.h"

// What the user chooses besides parameters.
struct RProcessingChoices {
    RChannelMode channelMode = RChannelMode::LeftRight;
    RChannelLayout::Surround surroundChannels{true, true, true, true, true, true, true, true};
    bool isAutoGainOn = false;
    int32_t oversamplingFactor = 1;
    bool hasLinearPhase = true;  // the oversampling
    bool isDifference = false;   // only what the processing changes is heard

    bool operator==(const RProcessingChoices&) const = default;
};

struct RProcessingSetup {
    double GetProcessingRate() const noexcept { return sampleRate * choices.oversamplingFactor; }

    RProcessingChoices choices;
    RChannelLayout layout;
    double sampleRate = 44100;  // of the host
};

// What the host gives. Tables have null where there is no buffer.
struct RHostBlock {
    const float* const* inputs;
    float* const* outputs;
    int32_t frames;
    bool replacing;  // else the result is added to the outputs
};

// The way of the sound from the host through the carried processing and back:
//
//     host --> channel mode --> oversampling --> carried, in steps --> back again --> gain --> host
//          \                                                                           /
//           '--> delayed like the rest: channels that are not processed, and bypass --'
//
// Bypass, a reset and new settings do not click.
class RProcessingEntry {
public:
    RProcessingEntry(RCarriedProcessing& carriedProcessing, RParameterGlides& parameterGlides,
                     RMIDIState& hostSong, RTimeline& blockTimeline)
        : carried(carriedProcessing), glides(parameterGlides), song(hostSong), timeline(blockTimeline) {
        turns.reserve(64);
    }

    // What oversampling needs. It takes long to make: see RAudioPlugin::MakeReady.
    class Oversampling;
    using OversamplingPointer = std::shared_ptr<Oversampling>;
    static OversamplingPointer MakeOversampling(const RProcessingSetup& nextSetup);  // null: it needs none

    // --- With the gate and the data lock held. They allocate ----------------------------------------------
    void Exchange(OversamplingPointer& made) noexcept { oversampling.swap(made); }
    void Prepare(const RProcessingSetup& newSetup);
    // Of the carried processing, in its own frames. After Prepare, and whenever it has changed.
    void SetLatency(int32_t frames);
    const RProcessingSetup& GetSetup() const noexcept { return setup; }
    void HandOverAutoGain(double factor) noexcept { autoGain.HandOver(factor); }

    // --- On any thread ------------------------------------------------------------------------------------
    int32_t GetLatency() const noexcept { return latency; }  // in frames of the host
    double GetAutoGain() const noexcept { return autoGain.GetGain(); }
    void RequestReset() noexcept { isResetRequested = true; }
    // For a reset between two renders: then the old sound does not fade out either.
    void ForgetPast() noexcept { isPastForgotten = true; }
    void SetBypass(bool isOn) noexcept { isBypassed = isOn; }
    bool IsBypassed() const noexcept { return isBypassed; }

    // --- On the audio thread ------------------------------------------------------------------------------
    // Before a block: at this frame of it.
    void SetBypassAt(int32_t frame, bool isOn);
    // A block of the host from one frame to another, with the gate and the data lock held. Gives the frame
    // where it goes on: a block ends where the bypass changes.
    int32_t Process(const RHostBlock& block, int32_t first, int32_t end);
    // Instead, without a lock, when the locks are not to be had or something failed.
    void ProcessSilence(const RHostBlock& block, int32_t first) noexcept {
        TakeTurns(INT32_MAX);
        channels.WriteSilence(block.outputs, first, block.frames, block.replacing);
    }

private:
    using Channel = RHostChannels::Channel;

    // At the beginning of a block.
    int32_t TakeTurns(int32_t frame) noexcept;  // gives the frame of the next one
    void JoinWithPast(const RHostBlock& block, int32_t first);
    void BeginCarried(int32_t frames);

    // For each part of it.
    void ProcessPart(int32_t frames);
    void EncodeInputs(int32_t frames);
    void ProcessOversampled(int32_t frames);
    void ProcessSteps(int32_t frames);
    void PassOthers(int32_t frames);
    void DecodeOutputs(int32_t frames);
    void SubtractDry(int32_t frames);
    void ApplyAutoGain(int32_t frames);
    void MixWithDry(int32_t frames);

    void RestartSound();

    // Calls work(channel, its place in a table of the carried processing).
    template <class Work>
    void ForEachProcessed(int32_t groups, const Work& work);

    RCarriedProcessing& carried;
    RParameterGlides& glides;
    RMIDIState& song;
    RTimeline& timeline;

    RProcessingSetup setup;
    RHostChannels channels;
    RBypassFade bypass;
    struct Turn {
        int32_t frame;
        bool isBypassed;
    };
    std::vector<Turn> turns;  // of the bypass, in the next block
    RAutoGainStage autoGain;

    OversamplingPointer oversampling;  // null: the processing runs at the host's sample rate
    std::array<const float*, RChannelLayout::maximalChannelCount> carriedInputs{};
    std::array<float*, RChannelLayout::maximalChannelCount> carriedOutputs{};
    // In frames of the processing.
    int32_t stepLength = 0;       // 0: nothing moves
    int32_t glideStep = 0;        // likewise
    double nextPosition = -1;     // of the song, where the last block ended; -1: it stood
    bool isProcessingNew = true;  // it has had no sound yet
    bool isBroken = false;        // it gave something else than sound

    std::atomic<int32_t> latency = 0;
    std::atomic<bool> isResetRequested = false;
    std::atomic<bool> isPastForgotten = false;
    std::atomic<bool> isBypassed = false;
};
