#include "effect/RDelayTap.h"

#include <algorithm>
#include <cmath>

#include "dsp/RSimd.h"

namespace {

constexpr double fadeSeconds = 0.01;  // into a freeze and out of it

// So many frames at most are computed at once.
constexpr int32_t maximalRun = 256;
using Sound = std::array<std::array<float, maximalRun>, RDelayTap::MaximalChannelCount>;

// Stereo: towards one side, the other fades and crosses over, while that side keeps its level.
void Pan(RDelayTap::Ramp gains, RDelayTap::Ramp panorama, float* left, float* right, int32_t first,
         int32_t count) {
#pragma GCC ivdep
    for (int32_t i = 0; i < count; ++i) {
        const float side = panorama.At(first + i);
        const float toRight = (std::abs(side) + side) / 2;
        const float toLeft = toRight - side;
        const float gain = 2 * gains.At(first + i);
        const float l = gain * left[i];
        const float r = gain * right[i];
        left[i] = (1 - toRight) * l + toLeft * r;
        right[i] = (1 - toLeft) * r + toRight * l;
    }
}

}  // namespace

void RDelayTap::Prepare(int32_t newChannelCount, double sampleRate) {
    channelCount = newChannelCount;
    for (auto& line : lines)
        line.Clear();
    for (auto& filter : filters)
        filter.Clear();
    isHolding = false;
    fadeStep = static_cast<float>(1 / (fadeSeconds * sampleRate));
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
    if (settings.isFrozen && !isHolding) hold = 0;
    isHolding = settings.isFrozen || (isHolding && hold > 0);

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
    Sound echoes;
    Sound sound;  // on its way into the lines

    for (int32_t channel = 0; channel < channelCount; ++channel) {
        lines[channel].Peek(echoes[channel].data(), count);
        const float* const input = inputs[channel] + first;
        if (isStereo)
            predelays[channel].ProcessBlock(input, sound[channel].data(), count);
        else
            std::copy_n(input, count, sound[channel].data());
    }
    if (isCrossing) Pan(settings.gain, settings.panorama, sound[0].data(), sound[1].data(), first, count);

    for (int32_t channel = 0; channel < channelCount; ++channel) {
        const auto& echo = echoes[isCrossing ? 1 - channel : channel];
        for (int32_t i = 0; i < count; ++i) {
            const float feedback = settings.feedback.At(first + i);
            const float input = settings.mode == Default ? feedback * sound[channel][i] : sound[channel][i];
            sound[channel][i] = input + feedback * echo[i];
        }
    }
    for (int32_t channel = 0; channel < channelCount; channel += 2) {
        const int32_t other = std::min(channel + 1, channelCount - 1);
        filters[channel / 2].Process(settings.highPass, settings.lowPass, sound[channel].data(),
                                     sound[other].data(), count);
    }
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        if (settings.saturator) settings.saturator->Process(sound[channel].data(), count);
        if (isHolding) {
            for (int32_t i = 0; i < count; ++i) {
                const float held = GetHold(settings.isFrozen, i);
                sound[channel][i] = (1 - held) * sound[channel][i] + held * echoes[channel][i];
            }
        }
        lines[channel].ProcessBlock(sound[channel].data(), sound[channel].data(), count);
    }
    if (isHolding) hold = GetHold(settings.isFrozen, count);

    if (isStereo && !isCrossing)
        Pan(settings.gain, settings.panorama, echoes[0].data(), echoes[1].data(), first, count);
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        for (int32_t i = 0; i < count; ++i) {
            const float gain = isStereo ? 1 : settings.gain.At(first + i);
            outputs[channel][first + i] += gain * echoes[channel][i];
        }
    }
}
