#include "plugin/processing/RHostChannels.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/RClock.h"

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

void RHostChannels::Prepare(const RChannelLayout& newLayout) {
    layout = newLayout;
    for (int32_t group = 0; group < std::max(layout.inputGroups, layout.outputGroups); ++group) {
        for (int32_t number = 0; number < layout.channelCount; ++number) {
            auto& channel = channels[RChannelLayout::GetIndex(group, number)];
            if (!channel) channel = std::make_unique<Channel>();
        }
    }
}

void RHostChannels::SetLatency(int32_t frames) {
    // Without a latency, the dry sound may go through filters of the effect, and these have been reset.
    isDryNew |= frames == 0;
    ForEachOutput([&](Channel& channel, size_t index) {
        if (index >= RChannelLayout::GetIndex(layout.inputGroups, 0)) {
            channel.dry = silence.data();
            return;
        }
        channel.dry = frames > 0 ? channel.delayedInput.data() : channel.input.data();
        isDryNew |= channel.line.SetLength(frames);
    });
}

void RHostChannels::Restart(bool isRendered) noexcept {
    ForEachOutput([](Channel& channel, size_t) { channel.line.Reset(); });
    isDryNew = true;
    // After a pause or after silence, and at the beginning of a file, nothing has to fade, and the new sound
    // keeps its attack.
    constexpr int64_t longPause = 300;  // ms
    constexpr float quiet = 1e-4f;
    hasPlayed = !isRendered && RClock::GetMilliseconds() - lastMilliseconds < longPause &&
                std::ranges::any_of(hostOutputs,
                                    [](const HostOutput& output) { return std::abs(output.last) > quiet; });
    if (hasPlayed) return;
    ForEachInput([](Channel& channel, size_t) {
        channel.sourceDeclicker.Skip();
        channel.dryDeclicker.Skip();
    });
    for (HostOutput& output : hostOutputs)
        output.declicker.Skip();
}

void RHostChannels::Join(bool isProcessingNew, bool isFullyDry) noexcept {
    const bool isDryInterrupted = isDryNew || wasRefused;
    if (hasPlayed && (isProcessingNew || isDryInterrupted))
        ForEachInput([&](Channel& channel, size_t) {
            channel.sourceDeclicker.Begin(isProcessingNew ? 0 : channel.lastInput);
            if (isDryInterrupted) channel.dryDeclicker.Begin(isDryNew ? 0 : channel.lastInput);
        });
    if (hasPlayed && (isDryInterrupted || (isProcessingNew && !isFullyDry)))
        for (HostOutput& output : hostOutputs)
            output.declicker.Begin(output.last);
    isDryNew = wasRefused = false;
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
        channel.dryDeclicker.Process(channel.input.data(), frames);
        if (channel.dry == channel.delayedInput.data()) {
            std::copy_n(channel.input.data(), frames, channel.delayedInput.data());
            channel.line.Process(channel.delayedInput.data(), frames);
        }
        channel.lastInput = channel.input[static_cast<size_t>(frames - 1)];
    });
}

bool RHostChannels::Write(float* const* outputs, int32_t start, int32_t frames, bool replacing) noexcept {
    // Clears the unused outputs first, because they may share a buffer with others.
    for (int32_t group = 0; replacing && group < layout.outputGroups; ++group)
        for (int32_t number = layout.channelCount; number < RChannelLayout::groupStride; ++number)
            if (float* const host = outputs[RChannelLayout::GetIndex(group, number)])
                std::fill_n(host + start, frames, 0.0f);

    bool isValid = true;
    ForEachOutput([&](Channel& channel, size_t index) {
        HostOutput& output = hostOutputs[index];
        output.declicker.Process(channel.output.data(), frames);
        // Invalid samples stay in a feedback loop, so it is enough to check the last one.
        const float last = channel.output[static_cast<size_t>(frames - 1)];
        isValid &= IsValidSample(last);
        output.last = IsValidSample(last) ? last : 0;
        const auto write = replacing ? CopyChecked : AddChecked;
        if (outputs[index]) write(channel.output.data(), outputs[index] + start, frames);
        if (layout.channelCount > 1) return;
        // Copies a mono output to both sides.
        float* const right = outputs[index + 1];
        if (right && right != outputs[index]) write(channel.output.data(), right + start, frames);
        hostOutputs[index + 1].last = output.last;
    });
    lastMilliseconds = RClock::GetMilliseconds();
    hasPlayed = true;
    return isValid;
}

void RHostChannels::WriteSilence(float* const* outputs, int32_t frames, bool replacing) noexcept {
    if (!std::exchange(wasRefused, true))
        for (HostOutput& output : hostOutputs)
            output.declicker.Begin(output.last);
    for (size_t index = 0; index < hostOutputs.size(); ++index) {
        if (!outputs[index]) continue;
        HostOutput& output = hostOutputs[index];
        for (int32_t start = 0; start < frames; start += maximalPart) {
            const int32_t count = std::min(maximalPart, frames - start);
            Samples fadeOut{};
            output.declicker.Process(fadeOut.data(), count);
            output.last = fadeOut[static_cast<size_t>(count - 1)];
            const auto write = replacing ? CopyChecked : AddChecked;
            write(fadeOut.data(), outputs[index] + start, count);
        }
    }
}
