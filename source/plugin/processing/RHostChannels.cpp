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
bool IsSound(float sample) {
    return std::abs(sample) < 1e10f;
}

void CopyChecked(const float* src, float* dst, int32_t count) {
#pragma GCC ivdep
#pragma GCC unroll 4
    for (int32_t i = 0; i < count; ++i)
        dst[i] = IsSound(src[i]) ? src[i] : 0;
}

void AddChecked(const float* src, float* dst, int32_t count) {
#pragma GCC ivdep
#pragma GCC unroll 4
    for (int32_t i = 0; i < count; ++i)
        dst[i] += IsSound(src[i]) ? src[i] : 0;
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
    ForEachOutput([&](Channel& channel, size_t place) {
        if (place >= RChannelLayout::GetIndex(layout.inputGroups, 0)) {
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

RHostChannels::Past RHostChannels::BeginBlock() noexcept {
    constexpr int64_t longPause = 300;  // ms; after that, the old sound would be heard as a new one
    const int64_t now = RClock::GetMilliseconds();
    const int64_t pause = now - std::exchange(past.milliseconds, now);
    if (past.inputFrames == 0 || past.sampleRate != sampleRate)
        past.when = Past::None;
    else
        past.when = pause < longPause ? Past::JustNow : Past::LongAgo;
    return past.when;
}

bool RHostChannels::IsBeginning(const float* const* inputs, int32_t first, int32_t frames) const noexcept {
    bool goesOn = false;
    for (int32_t number = 0; layout.inputGroups > 0 && number < layout.channelCount; ++number)
        goesOn |= inputs[number] && RDeclicker::IsContinuation(Get(0, number).input.data(), past.inputFrames,
                                                               inputs[number] + first, frames - first);
    return !goesOn;
}

void RHostChannels::Join(bool isProcessingNew, bool isDryAlone, bool isDryHeard, bool isBeginning) noexcept {
    if (!isProcessingNew && !isLayoutNew && !isDryNew && !past.wasSilence) return;
    if (past.when == Past::JustNow) {
        JoinInputs(isProcessingNew, isBeginning);
        if (!isDryAlone || isDryNew || past.wasSilence) JoinOutputs(isDryHeard, isBeginning);
    } else {
        SkipDeclickers();
    }
    RememberSetup();
}

void RHostChannels::SkipDeclickers() noexcept {
    for (const auto& channel : channels)
        if (channel)
            for (RDeclicker* const declicker : {&channel->toSource, &channel->toLine, &channel->toHost})
                declicker->Skip();
}

// If the processing or the delay line starts in the middle of a sound, or misses a piece of it, its input
// jumps. Each jump would return with every echo, so it is faded. A sound that just begins keeps its attack.
void RHostChannels::JoinInputs(bool isProcessingNew, bool isBeginning) noexcept {
    const auto join = [&](const Channel& channel, RDeclicker& declicker, bool isListenerNew) {
        constexpr float quiet = 1e-4f;
        if (!isListenerNew && past.wasSilence)
            declicker.Begin(channel.input.data(), past.inputFrames, fadeFrames,
                            isBeginning ? RDeclicker::BeginsSoftly : RDeclicker::FadesIn);
        else if (isListenerNew && !isBeginning &&
                 RSimdMaxMagnitude(channel.input.data(), past.inputFrames) > quiet)
            declicker.Begin(nullptr, 0, fadeFrames);
    };
    ForEachInput([&](Channel& channel, size_t) {
        join(channel, channel.toSource, isProcessingNew);
        join(channel, channel.toLine, isDryNew);
    });
}

void RHostChannels::JoinOutputs(bool isDryHeard, bool isBeginning) noexcept {
    // Dry sound continues through the interruption. So if the output contains dry sound, or mid and side take
    // different paths, the old and the new output are crossfaded.
    const bool isSplit = layout.isMidSide && layout.processedCount == 1;
    const bool isAllNew = isLayoutNew || isDryNew || past.wasSilence || isSplit || isDryHeard;
    for (int32_t group = 0; group < layout.outputGroups; ++group) {
        for (int32_t place = 0; place < layout.channelCount; ++place) {
            Channel& channel = Get(group, layout.order[static_cast<size_t>(place)]);
            // A channel that passes through continues, but the filter for its phase may have been reset.
            const bool isPassing = place >= layout.processedCount;
            const bool isAttack = isBeginning && latency == 0;
            channel.toHost.Begin(
                channel.output.data(), past.outputFrames, fadeFrames,
                (isAllNew || isPassing) && !isAttack ? RDeclicker::FadesIn : RDeclicker::BeginsSoftly);
        }
    }
}

void RHostChannels::RememberSetup() noexcept {
    past.sampleRate = sampleRate;
    past.fadeFrames = fadeFrames;
    past.outputs.fill(nullptr);
    ForEachOutput([&](Channel& channel, size_t place) { past.outputs[place] = &channel; });
    isLayoutNew = isDryNew = past.wasSilence = false;
}

// --- A part of a block ------------------------------------------------------------------------------------

void RHostChannels::Read(const float* const* inputs, int32_t start, int32_t frames) noexcept {
    ForEachInput([&](Channel& channel, size_t place) {
        const float* host = inputs[place];
        // Copies a mono input to both sides.
        const bool isRight = place % RChannelLayout::groupStride == 1;
        if (!host && isRight && layout.channelCount == 2) host = inputs[place - 1];
        CopyChecked(host ? host + start : silence.data(), channel.input.data(), frames);

        channel.source = channel.input.data();
        if (channel.toSource.IsActive()) {
            std::copy_n(channel.input.data(), frames, channel.changedInput.data());
            channel.toSource.Process(channel.changedInput.data(), frames);
            channel.source = channel.changedInput.data();
        }
        if (channel.dry == channel.delayedInput.data()) {
            std::copy_n(channel.input.data(), frames, channel.delayedInput.data());
            channel.toLine.Process(channel.delayedInput.data(), frames);
            channel.line.Process(channel.delayedInput.data(), frames);
        }
    });
    past.inputFrames = frames;
}

bool RHostChannels::Write(float* const* outputs, int32_t start, int32_t frames, bool replacing) noexcept {
    // Clears the unused outputs first, because they may share a buffer with others.
    for (int32_t group = 0; replacing && group < layout.outputGroups; ++group)
        for (int32_t number = layout.channelCount; number < RChannelLayout::groupStride; ++number)
            if (float* const host = outputs[RChannelLayout::GetIndex(group, number)])
                std::fill_n(host + start, frames, 0.0f);

    bool isSound = true;
    ForEachOutput([&](Channel& channel, size_t place) {
        channel.toHost.Process(channel.output.data(), frames);
        // Invalid samples stay in a feedback loop, so it is enough to check the last one.
        isSound &= IsSound(channel.output[static_cast<size_t>(frames - 1)]);
        const auto write = replacing ? CopyChecked : AddChecked;
        if (outputs[place]) write(channel.output.data(), outputs[place] + start, frames);
        // Copies a mono output to both sides.
        float* const right = layout.channelCount == 1 ? outputs[place + 1] : nullptr;
        if (right && right != outputs[place]) write(channel.output.data(), right + start, frames);
    });
    past.outputFrames = frames;
    return isSound;
}

void RHostChannels::WriteSilence(float* const* outputs, int32_t first, int32_t frames,
                                 bool replacing) noexcept {
    if (!std::exchange(past.wasSilence, true))
        for (Channel* const channel : past.outputs)
            if (channel) channel->toHost.Begin(channel->output.data(), past.outputFrames, past.fadeFrames);

    for (int32_t start = first; start < frames; start += maximalPart) {
        const int32_t count = std::min(maximalPart, frames - start);
        for (size_t place = 0; place < past.outputs.size(); ++place) {
            const float* sound = silence.data();
            if (Channel* const channel = past.outputs[place]) {
                std::fill_n(channel->output.data(), count, 0.0f);
                channel->toHost.Process(channel->output.data(), count);
                sound = channel->output.data();
            } else if (place % RChannelLayout::groupStride == 1 && past.outputs[place - 1]) {
                sound = past.outputs[place - 1]->output.data();  // a mono output, as in Write
            }
            if (!outputs[place]) continue;
            const auto write = replacing ? CopyChecked : AddChecked;
            write(sound, outputs[place] + start, count);
        }
        past.outputFrames = count;
    }
}
