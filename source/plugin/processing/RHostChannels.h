#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "plugin/processing/RChannelLayout.h"
#include "plugin/processing/RLatencyLine.h"
#include "plugin/processing/RSoundJoint.h"

// The channels between the host and the processing, with the sound of a part of a block. They check what
// comes in, keep the dry sound as late as the processed one, and join the ends when something interrupts the
// sound.
//
// Only the host's outputs are written to, and for each part only after its inputs were read: a host may give
// one buffer for several channels.
class RHostChannels {
public:
    // Longer blocks are processed in parts, so that all memory is there before.
    static constexpr int32_t maximalPart = 1024;  // frames
    using Samples = std::array<float, maximalPart>;

    struct Channel {
        alignas(32) Samples input{};  // as the host gave it
        alignas(32) Samples output{};
        const float* source = nullptr;  // what is to be processed: the input, or the changed one
        alignas(32) Samples changedInput{};
        const float* dry = nullptr;  // the input, as late as the output
        alignas(32) Samples delayedInput{};

        RLatencyLine line;
        // On the ways from the input to the source and to the line, and from the output to the host.
        RSoundJoint toSource;
        RSoundJoint toLine;
        RSoundJoint toHost;
    };

    // --- With the gate and the data lock held. They allocate ----------------------------------------------
    void Prepare(const RChannelLayout& newLayout, double newSampleRate);
    void SetLatency(int32_t frames);

    // --- On the audio thread ------------------------------------------------------------------------------
    int32_t GetFadeFrames() const noexcept { return fadeFrames; }

    // Before a block that continues nothing.
    void ForgetPast() noexcept { past.inputFrames = 0; }
    // At the beginning of each block. Tells when the last one was.
    enum class Past { None, LongAgo, JustNow };
    Past BeginBlock() noexcept;
    // Then, after a reset by the host. Whether what comes now begins, and does not go on from before: its
    // attack is to be heard as it is.
    bool IsBeginning(const float* const* inputs, int32_t first, int32_t frames) const noexcept;
    // Then. A new processing has had no sound yet. While the dry sound alone is heard, that interrupts
    // nothing.
    void Join(bool isProcessingNew, bool isDryAlone, bool isDryHeard, bool isBeginning) noexcept;
    void ResetLines() noexcept;

    // For each part of the block. Tables are the host's, with null where it gave no buffer.
    void Read(const float* const* inputs, int32_t start, int32_t frames) noexcept;
    // False when there was something else than sound. The host gets silence for it.
    bool Write(float* const* outputs, int32_t start, int32_t frames, bool replacing) noexcept;
    // Instead of a block. For this one the thread needs no lock.
    void WriteSilence(float* const* outputs, int32_t first, int32_t frames, bool replacing) noexcept;

    Channel& Get(int32_t group, int32_t channel) const noexcept {
        return *channels[RChannelLayout::GetIndex(group, channel)];
    }
    // Calls work(channel, its place in a table).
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
    void JoinInputs(bool isProcessingNew, bool isBeginning) noexcept;
    void JoinOutputs(bool isDryHeard, bool isBeginning) noexcept;
    void SkipJoints() noexcept;
    void RememberSetup() noexcept;

    RChannelLayout layout;
    double sampleRate = 0;
    int32_t latency = 0;
    int32_t fadeFrames = 1;
    bool isLayoutNew = true;  // since the last block
    bool isDryNew = true;
    std::array<std::unique_ptr<Channel>, RChannelLayout::maximalChannelCount> channels;

    // The last block. The audio thread looks at it while somebody else holds the gate, too.
    struct {
        std::array<Channel*, RChannelLayout::maximalChannelCount> outputs{};
        int32_t inputFrames = 0;  // of its last part, which the channels still have; 0: there was no block
        int32_t outputFrames = 0;
        int32_t fadeFrames = 1;
        double sampleRate = 0;
        int64_t milliseconds = 0;  // when it began
        Past when = Past::None;
        bool wasSilence = false;  // in its place
    } past;
};
