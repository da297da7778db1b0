#include "effect/RDelayTap.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "vector/core/RSimd.h"

namespace {

constexpr double fadeSeconds = 0.01;  // of a freeze, and from one routing to another

// Towards one side the other one fades and crosses over, while that side keeps its level.
void Pan(RRamp gain, RRamp panorama, float* left, float* right, int32_t first, int32_t count) {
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

void Scale(RRamp gain, float* sound, int32_t first, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        sound[i] *= gain.At(first + i);
}

void AddScaled(RRamp gain, const float* echo, float* sound, int32_t first, int32_t count) {
    for (int32_t i = 0; i < count; ++i)
        sound[i] += gain.At(first + i) * echo[i];
}

// A fade moves from frame to frame, up to 0 or 1.
float GetFade(RRamp fade, int32_t frame) {
    return std::max(0.0f, std::min(1.0f, fade.At(frame)));
}

// From the sound, at 0, to the other.
void Crossfade(RRamp fade, const float* other, float* sound, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        const float fraction = GetFade(fade, i);
        sound[i] = (1 - fraction) * sound[i] + fraction * other[i];
    }
}

}  // namespace

void RDelayTap::Prepare(int32_t newChannelCount, double sampleRate, int32_t longest,
                        int32_t longestPredelay) {
    channelCount = newChannelCount;
    longestLength = longest;
    for (int32_t channel = channelCount; channel < MaximalChannelCount; ++channel)
        lines[channel].Release();
    for (auto& predelay : predelays)
        predelay.Prepare(channelCount == 2 ? longestPredelay : 1);
    fadeStep = static_cast<float>(1 / (fadeSeconds * sampleRate));
    Reset();
}

void RDelayTap::Reset() {
    ClearLines();
    isNew = true;
}

// Keeps the memory: the tap may be needed again while sound runs.
void RDelayTap::ClearLines() {
    for (int32_t channel = 0; channel < channelCount; ++channel)
        lines[channel].Prepare(longestLength);
    for (auto& predelay : predelays)
        predelay.Reset();
    for (auto& bandPass : bandPasses)
        bandPass.Reset();
}

void RDelayTap::SetLength(int32_t frames) {
    for (int32_t channel = 0; channel < channelCount; ++channel)
        lines[channel].Resize(frames);
}

void RDelayTap::SetPredelay(int32_t left, int32_t right) {
    predelays[0].Resize(left);
    predelays[1].Resize(right);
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
    if (std::exchange(isNew, false)) {
        routing = settings.routing;
        crossfade = 1;
        hold = settings.isFrozen;
    }
    bool isRoutingNew = settings.routing != routing;

    // What goes into the lines comes out a length later. Until then it can be computed stage by stage.
    int32_t run = maximalRun;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        run = std::min(run, lines[channel].GetLength());
    if (run == 0) return;  // the tap is off, or there was no memory

    for (int32_t first = 0; first < count; first += run) {
        if (isRoutingNew && crossfade == 1) {
            oldRouting = std::exchange(routing, settings.routing);
            oldBandPasses = bandPasses;
            crossfade = 0;
            isRoutingNew = false;
        }
        ProcessRun(settings, inputs, outputs, first, std::min(run, count - first));
        if (crossfade == 1 && !routing.isOn && !settings.routing.isOn) return ClearLines();
    }
}

void RDelayTap::ProcessRun(const Settings& settings, const float* const* inputs, float* const* outputs,
                           int32_t first, int32_t count) {
    Channels echoes;
    Channels sound;  // on its way into the lines
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        lines[channel].Peek(echoes[channel].data(), count);
        std::copy_n(inputs[channel] + first, count, sound[channel].data());
    }
    RunStage(sound, count, [&](const Routing& route, BandPasses&, Channels& source) {
        for (int32_t channel = 0; route.isSerial && channel < channelCount; ++channel)
            std::copy_n(outputs[channel] + first, count, source[channel].data());
    });
    if (channelCount == 2) {
        for (int32_t side = 0; side < 2; ++side)
            predelays[side].Process(sound[side].data(), sound[side].data(), count);
    }
    RunStage(sound, count, [&](const Routing& route, BandPasses& filters, Channels& fed) {
        Feed(route, filters, settings, echoes, fed, first, count);
    });

    const RRamp holdRamp{hold, settings.isFrozen ? fadeStep : -fadeStep};
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        float* const fed = sound[channel].data();
        if (settings.saturator) settings.saturator->Process(fed, settings.saturation, first, count);
        if (settings.isFrozen || hold > 0) Crossfade(holdRamp, echoes[channel].data(), fed, count);
        lines[channel].Push(fed, count);
    }
    hold = GetFade(holdRamp, count);

    RunStage(echoes, count, [&](const Routing& route, BandPasses&, Channels& placed) {
        Place(route, settings, placed, first, count);
    });
    for (int32_t channel = 0; channel < channelCount; ++channel)
        for (int32_t i = 0; i < count; ++i)
            outputs[channel][first + i] += echoes[channel][i];
    crossfade = GetFade({crossfade, fadeStep}, count);
}

// Runs a stage of the signal flow as the routing has it. During a crossfade it runs for both routings.
template <class Stage>
void RDelayTap::RunStage(Channels& sound, int32_t count, const Stage& stage) {
    if (crossfade == 1) return stage(routing, bandPasses, sound);
    Channels other;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::copy_n(sound[channel].data(), count, other[channel].data());
    stage(oldRouting, oldBandPasses, sound);
    stage(routing, bandPasses, other);
    for (int32_t channel = 0; channel < channelCount; ++channel)
        Crossfade({crossfade, fadeStep}, other[channel].data(), sound[channel].data(), count);
}

// From the input to what goes round: band-pass and feedback.
void RDelayTap::Feed(const Routing& route, BandPasses& filters, const Settings& settings,
                     const Channels& echoes, Channels& sound, int32_t first, int32_t count) const {
    const auto filter = [&] {
        for (int32_t channel = 0; channel < channelCount; channel += 2) {
            float* const other = sound[std::min(channel + 1, channelCount - 1)].data();
            filters[channel / 2].Process(route.bandPass, sound[channel].data(), other, count);
        }
    };
    if (!route.isOn) return Silence(sound, count);
    if (!route.bandPass.isInLoop) filter();
    if (IsPingPong(route))
        Pan(settings.gain, settings.panorama, sound[0].data(), sound[1].data(), first, count);
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        const float* const echo = echoes[IsPingPong(route) ? 1 - channel : channel].data();
        if (route.mode == Default) Scale(settings.feedback, sound[channel].data(), first, count);
        AddScaled(settings.feedback, echo, sound[channel].data(), first, count);
    }
    if (route.bandPass.isInLoop) filter();
}

// From what comes out of the lines to what is heard.
void RDelayTap::Place(const Routing& route, const Settings& settings, Channels& echoes, int32_t first,
                      int32_t count) const {
    if (!route.isOn) return Silence(echoes, count);
    if (IsPingPong(route)) return;  // that was done on the way in
    if (channelCount == 2)
        return Pan(settings.gain, settings.panorama, echoes[0].data(), echoes[1].data(), first, count);
    for (int32_t channel = 0; channel < channelCount; ++channel)
        Scale(settings.gain, echoes[channel].data(), first, count);
}

void RDelayTap::Silence(Channels& sound, int32_t count) const {
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::fill_n(sound[channel].data(), count, 0.0f);
}
