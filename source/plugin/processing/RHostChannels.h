#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "plugin/processing/RChannelLayout.h"
#include "plugin/processing/RDeclicker.h"
#include "plugin/processing/RLatencyLine.h"

// The channel buffers between the host and the processing, for one part of a block. Validates the input,
// delays the dry sound as much as the processed one, and crossfades where the sound is interrupted.
//
// Only writes to the host's outputs, and for each part only after its inputs have been read, because a host
// may pass one buffer for several channels.
class RHostChannels {
public:
    // Longer blocks are processed in parts, so that all memory can be allocated in advance.
    static constexpr int32_t maximalPart = 1024;  // frames
    using Samples = std::array<float, maximalPart>;

    struct Channel {
        alignas(32) Samples input{};  // as received from the host
        alignas(32) Samples output{};
        const float* source = nullptr;  // the sound to process: the input or changedInput
        alignas(32) Samples changedInput{};
        const float* dry = nullptr;  // the input, delayed like the output
        alignas(32) Samples delayedInput{};

        RLatencyLine line;
        // Crossfades on the way from `input` to `source`, from `input` to `line`, and from `output` to the
        // host. Each of them smooths an interruption.
        RDeclicker sourceDeclicker;
        RDeclicker lineDeclicker;
        RDeclicker hostDeclicker;
    };

    // --- With the gate and the data lock held. They allocate ----------------------------------------------
    void Prepare(const RChannelLayout& newLayout, double newSampleRate);
    void SetLatency(int32_t frames);

    // --- On the audio thread ------------------------------------------------------------------------------
    int32_t GetFadeFrames() const noexcept { return fadeFrames; }

    // Call before a block that doesn't continue any earlier sound.
    void SkipFadeOut() noexcept { lastBlock.inputFrames = 0; }
    // Call at the start of each block. Returns how long ago the last one was.
    enum class LastBlock { None, LongAgo, JustNow };
    LastBlock BeginBlock() noexcept;
    // Call this next, after a reset by the host. Returns true if the input starts a new sound, whose attack
    // must not be faded, and false if it continues the last block.
    bool IsNewSound(const float* const* inputs, int32_t first, int32_t frames) const noexcept;
    // Call this next. Crossfades where something has interrupted the sound. `isProcessingNew`: the processing
    // gets its first sound now. Pass false while the bypass keeps it from getting any.
    void Join(bool isProcessingNew, bool isFullyDry, bool isDryAudible, bool isNewSound) noexcept;
    void ResetLines() noexcept;

    // Call both for each part of the block. The tables are the host's, with null where it gave no buffer.
    void Read(const float* const* inputs, int32_t start, int32_t frames) noexcept;
    // Returns false if there were invalid samples. The host gets silence in their place.
    bool Write(float* const* outputs, int32_t start, int32_t frames, bool replacing) noexcept;
    // Writes silence in place of a block. Needs no lock.
    void WriteSilence(float* const* outputs, int32_t first, int32_t frames, bool replacing) noexcept;

    Channel& Get(int32_t group, int32_t channel) const noexcept {
        return *channels[RChannelLayout::GetIndex(group, channel)];
    }
    // Calls work(channel, its index in a table).
    template <class Work>
    void ForEachInput(const Work& work) const {
        ForEach(layout.inputGroups, work);
    }
    template <class Work>
    void ForEachOutput(const Work& work) const {
        ForEach(layout.outputGroups, work);
    }

private:
    template <class Work>
    void ForEach(int32_t groups, const Work& work) const {
        for (int32_t group = 0; group < groups; ++group)
            for (int32_t channel = 0; channel < layout.channelCount; ++channel)
                work(Get(group, channel), RChannelLayout::GetIndex(group, channel));
    }
    void JoinInputs(bool isProcessingNew, bool isNewSound) noexcept;
    void JoinOutputs(bool isDryAudible, bool isNewSound) noexcept;
    void SkipDeclickers() noexcept;
    void RememberSetup() noexcept;

    RChannelLayout layout;
    double sampleRate = 0;
    int32_t latency = 0;
    int32_t fadeFrames = 1;
    bool isLayoutNew = true;  // since the last block
    bool isDryNew = true;
    std::array<std::unique_ptr<Channel>, RChannelLayout::maximalChannelCount> channels;

    // The last block. The audio thread also uses this while another thread holds the gate.
    struct {
        std::array<Channel*, RChannelLayout::maximalChannelCount> outputs{};
        int32_t inputFrames = 0;  // of its last part, which the channels still hold; 0: no block yet
        int32_t outputFrames = 0;
        int32_t fadeFrames = 1;
        double sampleRate = 0;
        int64_t milliseconds = 0;  // when it began
        LastBlock when = LastBlock::None;
        bool wasSilence = false;  // silence was written in place of the block
    } lastBlock;
};
