#include "effect/RDelayTap.h"

#include <algorithm>
#include <cmath>

#include "dsp/RSimd.h"

namespace {

constexpr double fadeSeconds = 0.01;  // into a freeze and out of it

// So many frames at most are computed at once.
constexpr int32_t maximalRun = 128;
using Channel = std::array<float, maximalRun>;

// Towards one side the other one fades and crosses over, while that side keeps its level.
void Pan(RDelayTap::Ramp gain, RDelayTap::Ramp panorama, Channel& left, Channel& right, int32_t first,
         int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        const float side = panorama.At(first + i);
        const float toRight = (std::abs(side) + side) / 2;
        const float toLeft = toRight - side;
        const float l = 2 * gain.At(first + i) * left[i];
        const float r = 2 * gain.At(first + i) * right[i];
        left[i] = (1 - toRight) * l + toLeft * r;
        right[i] = (1 - toLeft) * r + toRight * l;
    }
}

void Scale(RDelayTap::Ramp gain, Channel& sound, int32_t first, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        sound[i] *= gain.At(first + i);
}

void AddScaled(RDelayTap::Ramp gain, const Channel& echo, Channel& sound, int32_t first, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        sound[i] += gain.At(first + i) * echo[i];
}

// The hold moves from frame to frame, up to its ends.
float GetHold(RDelayTap::Ramp hold, int32_t frame) {
    return std::max(0.0f, std::min(1.0f, hold.At(frame)));
}

void Freeze(RDelayTap::Ramp hold, const Channel& echo, Channel& sound, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        const float held = GetHold(hold, i);
        sound[i] = (1 - held) * sound[i] + held * echo[i];
    }
}

}  // namespace

void RDelayTap::Prepare(int32_t newChannelCount, double sampleRate) {
    channelCount = newChannelCount;
    for (auto& line : lines)
        line.Clear();
    for (auto& filter : filters)
        filter.Clear();
    hold = 0;
    holdStep = static_cast<float>(1 / (fadeSeconds * sampleRate));
}

void RDelayTap::SetLength(int32_t frames) {
    for (int32_t channel = 0; channel < channelCount; ++channel)
        lines[channel].Resize(frames);
}

void RDelayTap::SetPredelay(int32_t left, int32_t right) {
    predelays[0].Resize(left);
    predelays[1].Resize(right);
}

void RDelayTap::Release() {
    for (auto& line : lines)
        line.Release();
}

float RDelayTap::GetPeak() const noexcept {
    float peak = 0;
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        const auto samples = lines[channel].GetSamples();
        peak = std::max(peak, RSimdMaxMagnitude(samples.data(), static_cast<int32_t>(samples.size())));
    }
    return peak;
}

void RDelayTap::Process(const Settings& settings, const float* const* inputs, float* const* outputs,
                        int32_t count) {
    // What goes into the lines comes out a length later. Until then it can be computed stage by stage.
    int32_t run = maximalRun;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        run = std::min(run, lines[channel].GetLength());
    if (run == 0) return;  // there was no memory for them
    for (int32_t first = 0; first < count; first += run)
        ProcessRun(settings, inputs, outputs, first, std::min(run, count - first));
}

void RDelayTap::ProcessRun(const Settings& settings, const float* const* inputs, float* const* outputs,
                           int32_t first, int32_t count) {
    const bool isStereo = channelCount == 2;
    const bool isCrossing = isStereo && settings.mode == PingPong;
    std::array<Channel, MaximalChannelCount> echoes;
    std::array<Channel, MaximalChannelCount> sound;  // on its way into the lines

    for (int32_t channel = 0; channel < channelCount; ++channel) {
        lines[channel].Peek(echoes[channel].data(), count);
        const float* const input = inputs[channel] + first;
        if (isStereo)
            predelays[channel].ProcessBlock(input, sound[channel].data(), count);
        else
            std::copy_n(input, count, sound[channel].data());
    }
    if (isCrossing) Pan(settings.gain, settings.panorama, sound[0], sound[1], first, count);

    for (int32_t channel = 0; channel < channelCount; ++channel) {
        if (settings.mode == Default) Scale(settings.feedback, sound[channel], first, count);
        AddScaled(settings.feedback, echoes[isCrossing ? 1 - channel : channel], sound[channel], first,
                  count);
    }
    for (int32_t channel = 0; channel < channelCount; channel += 2) {
        Channel& other = sound[std::min(channel + 1, channelCount - 1)];
        filters[channel / 2].Process(settings.highPass, settings.lowPass, sound[channel].data(), other.data(),
                                     count);
    }
    const Ramp holdRamp{hold, settings.isFrozen ? holdStep : -holdStep};
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        if (settings.saturator) settings.saturator->Process(sound[channel].data(), count);
        if (settings.isFrozen || hold > 0) Freeze(holdRamp, echoes[channel], sound[channel], count);
        lines[channel].Push(sound[channel].data(), count);
    }
    hold = GetHold(holdRamp, count);

    if (isStereo && !isCrossing) Pan(settings.gain, settings.panorama, echoes[0], echoes[1], first, count);
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        if (!isStereo) Scale(settings.gain, echoes[channel], first, count);
        for (int32_t i = 0; i < count; ++i)
            outputs[channel][first + i] += echoes[channel][i];
    }
}
