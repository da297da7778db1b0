#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "plugin/processing/RChannelLayout.h"
#include "plugin/processing/RDeclicker.h"
#include "plugin/processing/RLatencyLine.h"

// The channel buffers between the host and the processing, for one part of a block. Validates the input,
// delays the dry sound as much as the processed one, and lets jumps fade where the sound is interrupted.
//
// Never writes to the host's inputs. Writes each part of the outputs after the inputs of that part have been
// read, because a host may pass the same buffers for both.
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
        float lastInput = 0;
        // Echoes and filters would repeat a jump in their input.
        RDeclicker sourceDeclicker;
        RDeclicker dryDeclicker;
    };

    // --- With the gate and the data lock held. They allocate ----------------------------------------------
    void Prepare(const RChannelLayout& newLayout);
    void SetLatency(int32_t frames);  // a new latency clears the dry sound

    // --- On the audio thread ------------------------------------------------------------------------------
    // Call before a block if the host has started anew. Clears the dry sound.
    void Restart(bool isRendered) noexcept;
    bool HasPlayed() const noexcept { return hasPlayed; }  // there is a sound that the next block continues
    // Call before each block. After an interruption, jumps fade. `isProcessingNew`: the processing gets its
    // first sound now.
    void Join(bool isProcessingNew, bool isFullyDry) noexcept;

    // Call both for each part of the block. The tables are the host's, with null where it gave no buffer.
    void Read(const float* const* inputs, int32_t start, int32_t frames) noexcept;
    // Returns false if there were invalid samples. The host gets silence in their place.
    bool Write(float* const* outputs, int32_t start, int32_t frames, bool replacing) noexcept;
    // Writes silence in place of a block, after a fade-out. Needs no lock.
    void WriteSilence(float* const* outputs, int32_t frames, bool replacing) noexcept;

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

    RChannelLayout layout;
    bool isDryNew = true;  // the dry sound doesn't continue that of the last block
    std::array<std::unique_ptr<Channel>, RChannelLayout::maximalChannelCount> channels;

    // For the audio thread, which also uses this while another thread holds the gate.
    struct HostOutput {
        float last = 0;
        RDeclicker declicker;
    };
    std::array<HostOutput, RChannelLayout::maximalChannelCount> hostOutputs;
    int64_t lastMilliseconds = 0;  // when the last block was written
    bool hasPlayed = false;
    bool wasRefused = false;  // the last block was silence
};
