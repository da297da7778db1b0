#include "effect/RDelayTaps.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <utility>

#include "dsp/RFadeLength.h"
#include "plugin/processing/RStep.h"
#include "vector/core/RSimd.h"

namespace {

REchoWeights GetWeights(const RDelayTaps::Settings::Tap& tap, bool isStereo) {
    if (!tap.isOn) return {};
    constexpr RStereoMatrix straight{1, 1, 0, 0};
    constexpr RStereoMatrix crossed{0, 0, 1, 1};
    // Panning to one side moves the sound of the other channel over to it, while the channel on that side
    // keeps its level.
    const float toLeft = std::max(0.0f, -tap.panorama), toRight = std::max(0.0f, tap.panorama);
    const RStereoMatrix panning = isStereo
                                      ? 2 * tap.gain * RStereoMatrix{1 - toRight, 1 - toLeft, toLeft, toRight}
                                      : tap.gain * straight;
    if (tap.mode == RDelayTaps::PingPong && isStereo) return {panning, tap.loopFeedback * crossed, straight};
    const float first = tap.mode == RDelayTaps::Default ? tap.feedback : 1;
    return {first * straight, tap.loopFeedback * straight, panning};
}

}  // namespace

void RDelayTaps::Prepare(int32_t newChannelCount, double sampleRate,
                         const std::array<int32_t, tapCount>& maximalLengths) {
    channelCount = newChannelCount;
    fadeLength = RGetFadeLength(sampleRate);
    halfLifeFrames = static_cast<float>(3 * sampleRate);
    for (int32_t tap = 0; tap < tapCount; ++tap) {
        taps[tap].line.Prepare(channelCount, maximalLengths[tap], sampleRate);
        if (channelCount == 2) taps[tap].predelay.Prepare(sampleRate, maximalLengths[tap] > 0);
    }
    saturator.Setup(4, 0);
    saturator.evenHarmonics = 0.7f;
    saturator.Prepare(sampleRate);
    Reset();
}

void RDelayTaps::Reset(bool keepsFrozen) noexcept {
    for (int32_t i = 0; i < tapCount; ++i) {
        Tap& tap = taps[i];
        tap.hasKeptLoop = keepsFrozen && (tap.hasKeptLoop || tap.IsFrozen());
        if (tap.hasKeptLoop) {
            tap.line.Restart();
            tap.settings = {};
            tap.weights = {};
            tap.fade.Finish();
        } else {
            ResetTap(i);
            tap.hold = {};  // so that the next restart doesn't try to keep the deleted loop
        }
        tap.predelay.Reset();
        // Makes the first block call ResetTap for taps that are off, because they will start in mid-sound.
        tap.isActive = true;
    }
    inputBandPass.Reset();
    loopBandPass.Reset();
    saturator.Reset();
    echoLimit = 0;
    framesInStep = 0;
    isNew = true;
}

bool RDelayTaps::DropKeptLoop(int32_t tap) noexcept {
    if (!std::exchange(taps[tap].hasKeptLoop, false)) return false;
    taps[tap].line.Reset();
    return true;
}

void RDelayTaps::ResetTap(int32_t tap) noexcept {
    if (!taps[tap].hasKeptLoop) taps[tap].line.Reset();
    taps[tap].predelay.Reset(true);
    taps[tap].isActive = false;
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        const int32_t signal = tap * channelCount + channel;
        loopBandPass.Reset(signal);
        saturator.Reset(signal);
    }
}

void RDelayTaps::SetPredelay(int32_t tap, int32_t left, int32_t right) noexcept {
    if (channelCount == 2) taps[tap].predelay.Resize(left, right);
}

void RDelayTaps::SetBandPass(const RBandPass::Design& design, bool isInLoop) noexcept {
    const int32_t length = isNew ? 0 : fadeLength;
    inputBandPass.SetDesign(isInLoop ? RBandPass::Design() : design, length);
    loopBandPass.SetDesign(isInLoop ? design : RBandPass::Design(), length);
}

bool RDelayTaps::HasSound() const noexcept {
    return std::any_of(taps.begin(), taps.end(),
                       [](const Tap& tap) { return tap.isActive && tap.line.HasSound(); });
}

// A loop at full feedback can grow endlessly. It is limited to 20 dB above the loudest recent input. So the
// user can still turn it down, and sound isn't clipped, whatever its gain before the plug-in. But a single
// broken sample must not echo at its own level, so the limit is at most 66 dB above full scale, which is the
// most that gains can reach.
void RDelayTaps::LimitLoops(Inputs inputs, int32_t count) noexcept {
    constexpr float headroom = 10, highest = 2000;
    float peak = 1;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        peak = std::max(peak, RSimdMaxMagnitude(inputs[channel], count));
    echoLimit *= std::exp2(-static_cast<float>(count) / halfLifeFrames);
    echoLimit = std::max(echoLimit, std::min(headroom * peak, highest));
}

void RDelayTaps::MoveTo(const Settings& settings) noexcept {
    static constexpr Settings::Tap off;
    const int32_t frames = isNew ? 0 : fadeLength;
    for (int32_t i = 0; i < tapCount; ++i) {
        Tap& tap = taps[i];
        // A tap that starts frozen, as in a bounce, would stay silent forever. Instead, it holds the first
        // sound that comes in, once that has gone round. But if the user freezes silence, it stays silent.
        const bool isBeginning = isNew ? !tap.hasKeptLoop : !tap.isActive;
        tap.isFilling = settings.taps[i].isFrozen && (tap.isFilling || (isBeginning && !tap.line.HasSound()));
        tap.shouldHold = settings.taps[i].isFrozen && !tap.isFilling;
        if (isNew) tap.hold.Move(tap.shouldHold, 0);
        tap.line.SetFeedback(settings.taps[i].loopFeedback);
        const Settings::Tap& target = settings.taps[i].isOn ? settings.taps[i] : off;
        if (target == tap.settings && !isNew) continue;
        const bool hasKeptLoop = std::exchange(tap.hasKeptLoop, false);
        MoveTo(tap, target, hasKeptLoop ? fadeLength : frames);
    }
    serial.Move(settings.isSerial && settings.taps[0].isOn, frames);
    saturator.SetAmount(settings.saturation, frames);
    isNew = false;
}

void RDelayTaps::MoveTo(Tap& tap, const Settings::Tap& settings, int32_t frames) const noexcept {
    const float progress = tap.fade.Get();
    for (RStereoMatrix REchoWeights::*const field :
         {&REchoWeights::source, &REchoWeights::echo, &REchoWeights::output})
        tap.oldWeights.*field = (1 - progress) * tap.oldWeights.*field + progress * tap.weights.*field;
    tap.settings = settings;
    tap.weights = GetWeights(settings, channelCount == 2);
    tap.fade.Move(0, 0);
    tap.fade.Move(1, frames);
}

// Starts and stops taps, and returns how many frames can go through the stages at once: at most as many as
// the delay lines are long, and only as long as everything that glides does so linearly. If a tap waits for a
// sound to hold, the run also ends with the current step.
int32_t RDelayTaps::GetRun(int32_t count) noexcept {
    count = std::min(count, RMaximalRun);
    if (taps[0].isFilling || taps[1].isFilling) count = std::min(count, RStepFrames - framesInStep);
    for (int32_t i = 0; i < tapCount; ++i) {
        Tap& tap = taps[i];
        const int32_t run = tap.IsOff() ? 0 : GetRun(tap, count);  // also 0 without a length or memory
        if (run > 0) count = run;
        if (run == 0 && tap.isActive) {
            tap.hasKeptLoop = tap.IsFrozen();
            ResetTap(i);
        }
        tap.isActive = run > 0;
    }
    count = inputBandPass.GetRun(loopBandPass.GetRun(count));
    return saturator.GetRun(serial.GetRun(count));
}

int32_t RDelayTaps::GetRun(Tap& tap, int32_t count) const noexcept {
    tap.line.Hold(tap.shouldHold && tap.IsHeld());
    count = tap.line.GetRun(count);
    if (!tap.line.IgnoresInputs()) tap.hold.Fade(tap.shouldHold, fadeLength);
    if (channelCount == 2) count = tap.predelay.GetRun(count);
    return tap.hold.GetRun(tap.fade.GetRun(count));
}

void RDelayTaps::Process(const Settings& settings, const float* const* inputs, float* const* outputs,
                         int32_t count) {
    LimitLoops(inputs, count);
    MoveTo(settings);
    for (int32_t first = 0, run; first < count; first += run) {
        run = GetRun(count - first);
        std::array<const float*, maximalChannelCount> runInputs;
        std::array<float*, maximalChannelCount> runOutputs;
        for (int32_t channel = 0; channel < channelCount; ++channel) {
            runInputs[channel] = inputs[channel] + first;
            runOutputs[channel] = outputs[channel] + first;
        }
        ProcessRun(runInputs.data(), runOutputs.data(), run);
        framesInStep = (framesInStep + run) % RStepFrames;
    }
}

void RDelayTaps::ProcessRun(Inputs inputs, float* const* outputs, int32_t run) noexcept {
    Sources filtered, mixed;
    if (!inputBandPass.IsOff()) inputs = Filter(inputs, filtered, run);
    const RRamp serialFade = serial.Advance(run);
    bool isFirst = true;
    for (Tap& tap : taps) {
        if (!tap.isActive) continue;
        const bool isSerial = !isFirst && (serialFade.start > 0 || serialFade.step > 0);
        MixTap(tap, isSerial ? FadeToSerial(inputs, outputs, serialFade, mixed, run) : inputs, outputs,
               std::exchange(isFirst, false), run);
    }
    if (!isFirst) return ProcessLoops(run);
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::fill_n(outputs[channel], run, 0.0f);
}

void RDelayTaps::Copy(Inputs inputs, Sources& sources, int32_t run) const noexcept {
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        sources.signals[channel] = sources.sound[channel].data();
        std::copy_n(inputs[channel], run, sources.signals[channel]);
    }
}

RDelayTaps::Inputs RDelayTaps::Filter(Inputs inputs, Sources& sources, int32_t run) noexcept {
    Copy(inputs, sources, run);
    inputBandPass.Process(std::span(sources.signals).first(static_cast<size_t>(channelCount)),
                          std::numeric_limits<float>::max(), run);
    return sources.signals.data();
}

// Fades from the inputs to the output of the first tap, for the second one in serial mode.
RDelayTaps::Inputs RDelayTaps::FadeToSerial(Inputs inputs, const float* const* outputs, RRamp fade,
                                            Sources& sources, int32_t run) const noexcept {
    Copy(inputs, sources, run);
    for (int32_t channel = 0; channel < channelCount; ++channel)
        RCrossfade(fade, outputs[channel], sources.signals[channel], run);
    return sources.signals.data();
}

// Mixes the sources and the echoes of a tap into the outputs and into its delay line.
void RDelayTaps::MixTap(Tap& tap, Inputs sources, float* const* outputs, bool isFirst,
                        int32_t run) const noexcept {
    tap.line.Begin(run);
    if (channelCount == 2) sources = tap.predelay.Process(sources[0], sources[1], run).data();
    std::array<float*, maximalChannelCount> lines;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        lines[channel] = tap.line.GetInput(channel);
    const REchoSignals signals{channelCount, sources,  tap.line.GetOutputs().data(), lines.data(), outputs,
                               !isFirst,     echoLimit};
    RMixEchoes(tap.oldWeights, tap.weights, tap.fade.Advance(run), signals, run);
}

bool RDelayTaps::IsAudible(const Tap& tap, int32_t run) const noexcept {
    constexpr float quietest = 1e-5f;
    const auto& echoes = tap.line.GetOutputs();
    return std::any_of(echoes.begin(), echoes.begin() + channelCount,
                       [run](const float* echo) { return RSimdMaxMagnitude(echo, run) > quietest; });
}

// Processes the new sound in the delay lines, before it counts as recorded.
void RDelayTaps::ProcessLoops(int32_t run) noexcept {
    std::array<float*, tapCount * maximalChannelCount> memory;
    const std::span signals = std::span(memory).first(static_cast<size_t>(tapCount * channelCount));
    for (int32_t i = 0; i < tapCount * channelCount; ++i) {
        Tap& tap = taps[i / channelCount];
        signals[i] = tap.isActive ? tap.line.GetInput(i % channelCount) : nullptr;
    }
    loopBandPass.Process(signals, echoLimit, run);
    saturator.Process(signals, run);

    for (Tap& tap : taps) {
        if (!tap.isActive) continue;
        if (!tap.hold.IsOff() && !tap.line.IgnoresInputs()) {  // nothing goes into a loop
            const RRamp held = tap.hold.Advance(run);
            for (int32_t channel = 0; channel < channelCount; ++channel)
                RCrossfade(held, tap.line.GetOutputs()[channel], tap.line.GetInput(channel), run);
        }
        // Only start to hold at the end of a step, because that doesn't depend on the block length.
        tap.isFull = tap.isFilling && (tap.isFull || IsAudible(tap, run));
        if (tap.isFull && framesInStep + run == RStepFrames) {
            tap.isFilling = tap.isFull = false;
            tap.shouldHold = true;
        }
        tap.line.End();
    }
}
