#include "plugin/processing/RHostChannels.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/RClock.h"
#include "values/RRounding.h"
#include "vector/core/RSimd.h"

namespace {

constexpr RHostChannels::Samples silence{};

// Samples that are not finite, or louder than any sound, would echo for ever.
bool IsValidSample(float sample) {
    return std::abs(sample) < 1e10f;
}

void CopyChecked(const float* src, float* dst, int32_t count) {
#pragma GCC ivdep
#pragma GCC unroll 4
    for (int32_t i = 0; i < count; ++i)
        dst[i] = IsValidSample(src[i]) ? src[i] : 0;
}

void AddChecked(const float* src, float* dst, int32_t count) {
#pragma GCC ivdep
#pragma GCC unroll 4
    for (int32_t i = 0; i < count; ++i)
        dst[i] += IsValidSample(src[i]) ? src[i] : 0;
}

}  // namespace

void RHostChannels::Prepare(const RChannelLayout& newLayout, double newSampleRate) {
    isLayoutNew |= newLayout != layout;
    isDryNew |= newSampleRate != sampleRate || newLayout.channelCount != layout.channelCount;
    layout = newLayout;
    sampleRate = newSampleRate;
    constexpr double fadeSeconds = 0.005;
    fadeFrames = std::clamp(RNarrow<int32_t>(fadeSeconds * sampleRate), 1, RDeclicker::maximalLength);
    for (int32_t group = 0; group < std::max(layout.inputGroups, layout.outputGroups); ++group) {
        for (int32_t number = 0; number < layout.channelCount; ++number) {
            auto& channel = channels[RChannelLayout::GetIndex(group, number)];
            if (!channel) channel = std::make_unique<Channel>();
        }
    }
}

void RHostChannels::SetLatency(int32_t frames) {
    isDryNew |= frames != latency;
    latency = frames;
    ForEachOutput([&](Channel& channel, size_t index) {
        if (index >= RChannelLayout::GetIndex(layout.inputGroups, 0)) {
            channel.dry = silence.data();
            return;
        }
        channel.dry = latency > 0 ? channel.delayedInput.data() : channel.input.data();
        channel.line.SetLength(latency);
    });
    if (isDryNew) ResetLines();
}

void RHostChannels::ResetLines() noexcept {
    ForEachOutput([](Channel& channel, size_t) { channel.line.Reset(); });
    isDryNew = true;
}

// --- Joining what was interrupted -------------------------------------------------------------------------

RHostChannels::LastBlock RHostChannels::BeginBlock() noexcept {
    constexpr int64_t longPause = 300;  // ms; after that, the old sound would be heard as a new one
    const int64_t now = RClock::GetMilliseconds();
    const int64_t pause = now - std::exchange(lastBlock.milliseconds, now);
    if (lastBlock.inputFrames == 0 || lastBlock.sampleRate != sampleRate)
        lastBlock.when = LastBlock::None;
    else
        lastBlock.when = pause < longPause ? LastBlock::JustNow : LastBlock::LongAgo;
    return lastBlock.when;
}

bool RHostChannels::IsNewSound(const float* const* inputs, int32_t first, int32_t frames) const noexcept {
    bool isContinuation = false;
    for (int32_t number = 0; layout.inputGroups > 0 && number < layout.channelCount; ++number)
        isContinuation |=
            inputs[number] && RDeclicker::IsContinuation(Get(0, number).input.data(), lastBlock.inputFrames,
                                                         inputs[number] + first, frames - first);
    return !isContinuation;
}

void RHostChannels::Join(bool isProcessingNew, bool isFullyDry, bool isDryAudible, bool isNewSound) noexcept {
    if (!isProcessingNew && !isLayoutNew && !isDryNew && !lastBlock.wasSilence) return;
    if (lastBlock.when == LastBlock::JustNow) {
        JoinInputs(isProcessingNew, isNewSound);
        if (!isFullyDry || isDryNew || lastBlock.wasSilence) JoinOutputs(isDryAudible, isNewSound);
    } else {
        SkipDeclickers();
    }
    RememberSetup();
}

void RHostChannels::SkipDeclickers() noexcept {
    for (const auto& channel : channels)
        if (channel)
            for (RDeclicker* const declicker :
                 {&channel->sourceDeclicker, &channel->lineDeclicker, &channel->hostDeclicker})
                declicker->Skip();
}

// If the processing or the delay line starts in the middle of a sound, or misses a piece of it, its input
// jumps. Each jump would return with every echo, so it is faded. A sound that just begins keeps its attack.
void RHostChannels::JoinInputs(bool isProcessingNew, bool isNewSound) noexcept {
    const auto join = [&](const Channel& channel, RDeclicker& declicker, bool isReceiverNew) {
        constexpr float quiet = 1e-4f;
        if (!isReceiverNew && lastBlock.wasSilence)
            declicker.Begin(channel.input.data(), lastBlock.inputFrames, fadeFrames,
                            isNewSound ? RDeclicker::BeginsSoftly : RDeclicker::FadesIn);
        else if (isReceiverNew && !isNewSound &&
                 RSimdMaxMagnitude(channel.input.data(), lastBlock.inputFrames) > quiet)
            declicker.Begin(nullptr, 0, fadeFrames);
    };
    ForEachInput([&](Channel& channel, size_t) {
        join(channel, channel.sourceDeclicker, isProcessingNew);
        join(channel, channel.lineDeclicker, isDryNew);
    });
}

void RHostChannels::JoinOutputs(bool isDryAudible, bool isNewSound) noexcept {
    // Dry sound continues through the interruption. So if the output contains dry sound, or mid and side take
    // different paths, the old and the new output are crossfaded.
    const bool isSplit = layout.isMidSide && layout.processedCount == 1;
    const bool isAllNew = isLayoutNew || isDryNew || lastBlock.wasSilence || isSplit || isDryAudible;
    for (int32_t group = 0; group < layout.outputGroups; ++group) {
        for (int32_t index = 0; index < layout.channelCount; ++index) {
            Channel& channel = Get(group, layout.order[static_cast<size_t>(index)]);
            // A channel that passes through continues, but the filter for its phase may have been reset.
            const bool isUnprocessed = index >= layout.processedCount;
            const bool isAttack = isNewSound && latency == 0;
            channel.hostDeclicker.Begin(
                channel.output.data(), lastBlock.outputFrames, fadeFrames,
                (isAllNew || isUnprocessed) && !isAttack ? RDeclicker::FadesIn : RDeclicker::BeginsSoftly);
        }
    }
}

void RHostChannels::RememberSetup() noexcept {
    lastBlock.sampleRate = sampleRate;
    lastBlock.fadeFrames = fadeFrames;
    lastBlock.outputs.fill(nullptr);
    ForEachOutput([&](Channel& channel, size_t index) { lastBlock.outputs[index] = &channel; });
    isLayoutNew = isDryNew = lastBlock.wasSilence = false;
}

// --- A part of a block ------------------------------------------------------------------------------------

void RHostChannels::Read(const float* const* inputs, int32_t start, int32_t frames) noexcept {
    ForEachInput([&](Channel& channel, size_t index) {
        const float* host = inputs[index];
        // Copies a mono input to both sides.
        const bool isRight = index % RChannelLayout::groupStride == 1;
        if (!host && isRight && layout.channelCount == 2) host = inputs[index - 1];
        CopyChecked(host ? host + start : silence.data(), channel.input.data(), frames);

        channel.source = channel.input.data();
        if (channel.sourceDeclicker.IsActive()) {
            std::copy_n(channel.input.data(), frames, channel.changedInput.data());
            channel.sourceDeclicker.Process(channel.changedInput.data(), frames);
            channel.source = channel.changedInput.data();
        }
        if (channel.dry == channel.delayedInput.data()) {
            std::copy_n(channel.input.data(), frames, channel.delayedInput.data());
            channel.lineDeclicker.Process(channel.delayedInput.data(), frames);
            channel.line.Process(channel.delayedInput.data(), frames);
        }
    });
    lastBlock.inputFrames = frames;
}

bool RHostChannels::Write(float* const* outputs, int32_t start, int32_t frames, bool replacing) noexcept {
    // Clears the unused outputs first, because they may share a buffer with others.
    for (int32_t group = 0; replacing && group < layout.outputGroups; ++group)
        for (int32_t number = layout.channelCount; number < RChannelLayout::groupStride; ++number)
            if (float* const host = outputs[RChannelLayout::GetIndex(group, number)])
                std::fill_n(host + start, frames, 0.0f);

    bool isValid = true;
    ForEachOutput([&](Channel& channel, size_t index) {
        channel.hostDeclicker.Process(channel.output.data(), frames);
        // Invalid samples stay in a feedback loop, so it is enough to check the last one.
        isValid &= IsValidSample(channel.output[static_cast<size_t>(frames - 1)]);
        const auto write = replacing ? CopyChecked : AddChecked;
        if (outputs[index]) write(channel.output.data(), outputs[index] + start, frames);
        // Copies a mono output to both sides.
        float* const right = layout.channelCount == 1 ? outputs[index + 1] : nullptr;
        if (right && right != outputs[index]) write(channel.output.data(), right + start, frames);
    });
    lastBlock.outputFrames = frames;
    return isValid;
}

void RHostChannels::WriteSilence(float* const* outputs, int32_t first, int32_t frames,
                                 bool replacing) noexcept {
    if (!std::exchange(lastBlock.wasSilence, true))
        for (Channel* const channel : lastBlock.outputs)
            if (channel)
                channel->hostDeclicker.Begin(channel->output.data(), lastBlock.outputFrames,
                                             lastBlock.fadeFrames);

    for (int32_t start = first; start < frames; start += maximalPart) {
        const int32_t count = std::min(maximalPart, frames - start);
        for (size_t index = 0; index < lastBlock.outputs.size(); ++index) {
            const float* sound = silence.data();
            if (Channel* const channel = lastBlock.outputs[index]) {
                std::fill_n(channel->output.data(), count, 0.0f);
                channel->hostDeclicker.Process(channel->output.data(), count);
                sound = channel->output.data();
            } else if (index % RChannelLayout::groupStride == 1 && lastBlock.outputs[index - 1]) {
                sound = lastBlock.outputs[index - 1]->output.data();  // a mono output, as in Write
            }
            if (!outputs[index]) continue;
            const auto write = replacing ? CopyChecked : AddChecked;
            write(sound, outputs[index] + start, count);
        }
        lastBlock.outputFrames = count;
    }
}
