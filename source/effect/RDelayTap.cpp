#include "effect/RDelayTap.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/RSimd.h"

namespace {

constexpr double fadeSeconds = 0.01;  // of a freeze, and from one way to another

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

// A fade moves from frame to frame, up to its ends.
float GetFade(RRamp fade, int32_t frame) {
    return std::max(0.0f, std::min(1.0f, fade.At(frame)));
}

// From the sound, at 0, to the other.
void Fade(RRamp fade, const float* other, float* sound, int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        const float part = GetFade(fade, i);
        sound[i] = (1 - part) * sound[i] + part * other[i];
    }
}

}  // namespace

void RDelayTap::Prepare(int32_t newChannelCount, double sampleRate, int32_t longest,
                        int32_t longestPredelay) {
    channelCount = newChannelCount;
    longestLength = longest;
    Forget();
    for (int32_t channel = channelCount; channel < MaximalChannelCount; ++channel)
        lines[channel].Release();
    for (auto& predelay : predelays)
        predelay.Prepare(channelCount == 2 ? longestPredelay : 1);
    fadeStep = static_cast<float>(1 / (fadeSeconds * sampleRate));
    hold = 0;
    change = 1;
    isNew = true;
}

// Keeps the memory: the tap may be needed again while sound runs.
void RDelayTap::Forget() {
    for (int32_t channel = 0; channel < channelCount; ++channel)
        lines[channel].Prepare(longestLength);
    for (auto& predelay : predelays)
        predelay.Clear();
    for (auto& bandPass : bandPasses)
        bandPass.Clear();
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
    if (std::exchange(isNew, false)) way = settings.way;
    bool isWayNew = settings.way != way;

    // What goes into the lines comes out a length later. Until then it can be computed stage by stage.
    int32_t run = maximalRun;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        run = std::min(run, lines[channel].GetLength());
    if (run == 0) return;  // the tap is off, or there was no memory

    for (int32_t first = 0; first < count; first += run) {
        if (isWayNew && change == 1) {
            oldWay = std::exchange(way, settings.way);
            oldBandPasses = bandPasses;
            change = 0;
            isWayNew = false;
        }
        ProcessRun(settings, inputs, outputs, first, std::min(run, count - first));
        if (change == 1 && !way.isOn && !settings.way.isOn) return Forget();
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
    GoBothWays(sound, count, [&](const Way& itsWay, BandPasses&, Channels& source) {
        for (int32_t channel = 0; itsWay.isInRow && channel < channelCount; ++channel)
            std::copy_n(outputs[channel] + first, count, source[channel].data());
    });
    if (channelCount == 2) {
        for (int32_t side = 0; side < 2; ++side)
            predelays[side].ProcessBlock(sound[side].data(), sound[side].data(), count);
    }
    GoBothWays(sound, count, [&](const Way& itsWay, BandPasses& itsBandPasses, Channels& fed) {
        Feed(itsWay, itsBandPasses, settings, echoes, fed, first, count);
    });

    const RRamp holdRamp{hold, settings.isFrozen ? fadeStep : -fadeStep};
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        float* const fed = sound[channel].data();
        if (settings.saturator) settings.saturator->Process(fed, settings.saturation, first, count);
        if (settings.isFrozen || hold > 0) Fade(holdRamp, echoes[channel].data(), fed, count);
        lines[channel].Push(fed, count);
    }
    hold = GetFade(holdRamp, count);

    GoBothWays(echoes, count, [&](const Way& itsWay, BandPasses&, Channels& placed) {
        Place(itsWay, settings, placed, first, count);
    });
    for (int32_t channel = 0; channel < channelCount; ++channel)
        for (int32_t i = 0; i < count; ++i)
            outputs[channel][first + i] += echoes[channel][i];
    change = GetFade({change, fadeStep}, count);
}

// Takes a step of the way that the tap works in. During a change it takes the old way's too, and fades.
template <class Step>
void RDelayTap::GoBothWays(Channels& sound, int32_t count, const Step& step) {
    if (change == 1) return step(way, bandPasses, sound);
    Channels other;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::copy_n(sound[channel].data(), count, other[channel].data());
    step(oldWay, oldBandPasses, sound);
    step(way, bandPasses, other);
    for (int32_t channel = 0; channel < channelCount; ++channel)
        Fade({change, fadeStep}, other[channel].data(), sound[channel].data(), count);
}

// From the input to what goes round: band-pass and feedback.
void RDelayTap::Feed(const Way& itsWay, BandPasses& itsBandPasses, const Settings& settings,
                     const Channels& echoes, Channels& sound, int32_t first, int32_t count) const {
    const auto filter = [&] {
        for (int32_t channel = 0; channel < channelCount; channel += 2) {
            float* const other = sound[std::min(channel + 1, channelCount - 1)].data();
            itsBandPasses[channel / 2].Process(itsWay.bandPass, sound[channel].data(), other, count);
        }
    };
    if (!itsWay.isOn) return Silence(sound, count);
    if (!itsWay.bandPass.isInLoop) filter();
    if (IsCrossing(itsWay))
        Pan(settings.gain, settings.panorama, sound[0].data(), sound[1].data(), first, count);
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        const float* const echo = echoes[IsCrossing(itsWay) ? 1 - channel : channel].data();
        if (itsWay.mode == Default) Scale(settings.feedback, sound[channel].data(), first, count);
        AddScaled(settings.feedback, echo, sound[channel].data(), first, count);
    }
    if (itsWay.bandPass.isInLoop) filter();
}

// From what comes out of the lines to what is heard.
void RDelayTap::Place(const Way& itsWay, const Settings& settings, Channels& echoes, int32_t first,
                      int32_t count) const {
    if (!itsWay.isOn) return Silence(echoes, count);
    if (IsCrossing(itsWay)) return;  // that was done on the way in
    if (channelCount == 2)
        return Pan(settings.gain, settings.panorama, echoes[0].data(), echoes[1].data(), first, count);
    for (int32_t channel = 0; channel < channelCount; ++channel)
        Scale(settings.gain, echoes[channel].data(), first, count);
}

void RDelayTap::Silence(Channels& sound, int32_t count) const {
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::fill_n(sound[channel].data(), count, 0.0f);
}
