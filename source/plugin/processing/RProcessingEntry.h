#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>

#include "plugin/midi/RMIDIState.h"
#include "plugin/processing/RAutoGainStage.h"
#include "plugin/processing/RBypassFade.h"
#include "plugin/processing/RChannelLayout.h"
#include "plugin/processing/REffectProcessing.h"
#include "plugin/processing/RHostChannels.h"
#include "plugin/processing/RParameterGlides.h"
#include "plugin/processing/RTimeline.h"

// The user's choices for the processing that are not parameters.
struct RProcessingChoices {
    RChannelMode channelMode = RChannelMode::LeftRight;
    RChannelLayout::Surround surroundChannels{true, true, true, true, true, true, true, true};
    bool isAutoGainOn = false;
    int32_t oversamplingFactor = 1;
    bool hasLinearPhase = true;  // the filters of the oversampling
    bool isDifference = false;   // outputs only what the processing changes

    bool operator==(const RProcessingChoices&) const = default;
};

struct RProcessingSetup {
    double GetProcessingRate() const noexcept { return sampleRate * choices.oversamplingFactor; }

    RProcessingChoices choices;
    RChannelLayout layout;
    double sampleRate = 44100;  // of the host
};

// One block, as the host passes it. Tables contain null where there is no buffer.
struct RHostBlock {
    const float* const* inputs;
    float* const* outputs;
    int32_t frames;
    bool replacing;           // false: the result is added to the outputs
    bool isRendered = false;  // to a file
};

// The path of the sound from the host through the effect processing and back:
//
//     host --> channel mode --> upsampling ---> effect, in steps --> downsampling --> gain --> host
//          \                                                                           /
//           '--> delayed like the rest: channels that are not processed, and bypass --'
//
// Switching the bypass, a reset and new settings cause no clicks.
class RProcessingEntry {
public:
    RProcessingEntry(REffectProcessing& effectProcessing, RParameterGlides& parameterGlides,
                     RMIDIState& hostSong, RTimeline& blockTimeline)
        : effect(effectProcessing), glides(parameterGlides), song(hostSong), timeline(blockTimeline) {}

    // Everything that oversampling needs. It takes long to create: see RAudioPlugin::MakeReady.
    class Oversampling;
    using OversamplingPointer = std::shared_ptr<Oversampling>;
    static OversamplingPointer MakeOversampling(const RProcessingSetup& nextSetup);  // null: none needed

    // --- With the gate and the data lock held. They allocate ----------------------------------------------
    void Exchange(OversamplingPointer& other) noexcept { oversampling.swap(other); }
    void Prepare(const RProcessingSetup& newSetup);
    // Sets the latency of the effect processing, in its own frames. Call after Prepare, and when it changes.
    void SetLatency(int32_t frames);
    const RProcessingSetup& GetSetup() const noexcept { return setup; }
    void HandOverAutoGain() noexcept { autoGain.HandOver(); }

    // --- On any thread ------------------------------------------------------------------------------------
    int32_t GetLatency() const noexcept { return latency; }  // in frames of the host
    double GetAutoGain() const noexcept { return autoGain.GetGain(); }
    void RequestReset() noexcept { isResetRequested = true; }
    void SetBypass(bool isOn) noexcept { isBypassed = isOn; }
    bool IsBypassed() const noexcept { return isBypassed; }

    // --- On the audio thread ------------------------------------------------------------------------------
    // Processes a block of the host, with the gate and the data lock held.
    void Process(const RHostBlock& block);
    // Outputs silence in place of a block if a lock isn't available or something has failed. Needs no lock.
    void ProcessSilence(const RHostBlock& block) noexcept {
        channels.WriteSilence(block.outputs, block.frames, block.replacing);
    }

private:
    using Channel = RHostChannels::Channel;

    // Called at the start of a block.
    void JoinWithLastBlock(bool isRendered);
    void BeginEffectProcessing(int32_t frames);

    // Called for each part of a block.
    void ProcessPart(int32_t frames);
    void EncodeInputs(int32_t frames);
    void ProcessOversampled(int32_t frames);
    void ProcessSteps(int32_t frames);
    void CopyUnprocessedChannels(int32_t frames);
    void DecodeOutputs(int32_t frames);
    void SubtractDry(int32_t frames);
    void ApplyAutoGain(int32_t frames);
    void MixWithDry(int32_t frames);

    void RestartSound(bool keepsFrozen);

    // Calls work(channel, its index in a table of the effect processing).
    template <class Work>
    void ForEachProcessed(int32_t groups, const Work& work);

    REffectProcessing& effect;
    RParameterGlides& glides;
    RMIDIState& song;
    RTimeline& timeline;

    RProcessingSetup setup;
    RHostChannels channels;
    RBypassFade bypass;
    RAutoGainStage autoGain;

    OversamplingPointer oversampling;  // null: the processing runs at the host's sample rate
    std::array<const float*, RChannelLayout::maximalChannelCount> effectInputs{};
    std::array<float*, RChannelLayout::maximalChannelCount> effectOutputs{};
    // Lengths are in frames of the processing.
    int32_t stepLength = 0;       // 0: nothing moves
    int32_t glideStep = 0;        // likewise
    double nextPosition = -1;     // where the song was when the last block ended; -1: stopped
    bool isProcessingNew = true;  // it has had no sound yet
    bool isBroken = false;        // it has output invalid samples

    std::atomic<int32_t> latency = 0;
    std::atomic<bool> isResetRequested = false;
    std::atomic<bool> isBypassed = false;
};
