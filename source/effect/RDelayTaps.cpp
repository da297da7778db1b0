#include "effect/RDelayTaps.h"

#include <algorithm>
#include <limits>
#include <span>
#include <utility>

#include "dsp/RFadeLength.h"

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
    if (tap.mode == RDelayTaps::PingPong && isStereo) return {panning, tap.feedback * crossed, straight};
    const float first = tap.mode == RDelayTaps::Default ? tap.feedback : 1;
    return {first * straight, tap.feedback * straight, panning};
}

}  // namespace

void RDelayTaps::Prepare(int32_t newChannelCount, double sampleRate) {
    channelCount = newChannelCount;
    fadeLength = RGetFadeLength(sampleRate);
    for (Tap& tap : taps) {
        tap.line.Prepare(channelCount, sampleRate);
        for (RAudioFilters::Delay& predelay : tap.predelays)
            predelay.Prepare(1, sampleRate);
    }
    saturator.Setup(4, 0);
    saturator.evenHarmonics = 0.7f;
    saturator.Prepare(sampleRate);
    Reset(false);
}

void RDelayTaps::Reset(bool keepsFrozen) noexcept {
    for (int32_t tap = 0; tap < tapCount; ++tap) {
        if (keepsFrozen && taps[tap].isActive && taps[tap].hold.Get() == 1) continue;
        ResetTap(tap);
        taps[tap].hold = {};
    }
    inputBandPass.Reset();
    loopBandPass.Reset();
    saturator.Reset();
    isNew = true;
}

void RDelayTaps::ResetTap(int32_t tap) noexcept {
    taps[tap].line.Reset();
    for (RAudioFilters::Delay& predelay : taps[tap].predelays)
        predelay.Reset();
    taps[tap].start = {};
    taps[tap].isActive = false;
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        const int32_t signal = tap * channelCount + channel;
        loopBandPass.Reset(signal);
        saturator.Reset(signal);
    }
}

void RDelayTaps::SetPredelay(int32_t tap, int32_t left, int32_t right) noexcept {
    taps[tap].predelays[0].Resize(left);
    taps[tap].predelays[1].Resize(right);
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

void RDelayTaps::MoveTo(const Settings& settings) noexcept {
    static constexpr Settings::Tap off;
    const int32_t frames = isNew ? 0 : fadeLength;
    for (int32_t i = 0; i < tapCount; ++i) {
        Tap& tap = taps[i];
        const Settings::Tap& target = settings.taps[i].isOn ? settings.taps[i] : off;
        tap.start.Move(target.isOn, frames);
        if (target != tap.settings || isNew) MoveTo(tap, target, frames);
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
// the delay lines are long, and only as long as everything that glides does so linearly.
int32_t RDelayTaps::GetRun(int32_t count) noexcept {
    count = std::min(count, RMaximalRun);
    for (int32_t i = 0; i < tapCount; ++i) {
        Tap& tap = taps[i];
        const int32_t run = tap.IsOff() ? 0 : GetRun(tap, count);  // also 0 without a length or memory
        if (run > 0) count = run;
        if (run == 0 && tap.isActive) ResetTap(i);
        tap.isActive = run > 0;
    }
    count = inputBandPass.GetRun(loopBandPass.GetRun(count));
    return saturator.GetRun(serial.GetRun(count));
}

int32_t RDelayTaps::GetRun(Tap& tap, int32_t count) const noexcept {
    count = tap.line.GetRun(count);
    if (channelCount == 2)
        for (RAudioFilters::Delay& predelay : tap.predelays)
            count = predelay.GetRun(count, false);
    tap.hold.Fade(tap.settings.isFrozen, fadeLength);
    return tap.hold.GetRun(tap.start.GetRun(tap.fade.GetRun(count)));
}

void RDelayTaps::Process(const Settings& settings, const float* const* inputs, float* const* outputs,
                         int32_t count) {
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

// Delays left and right, each by its own time. The outputs are valid until the next run.
std::array<const float*, 2> RDelayTaps::Predelay(Tap& tap, Inputs sources, int32_t run) noexcept {
    const RRamp start = tap.start.Advance(run);
    std::array<const float*, 2> outputs;
    for (size_t side = 0; side < outputs.size(); ++side) {
        RAudioFilters::Delay& predelay = tap.predelays[side];
        float* const input = predelay.GetInput(0);
        std::copy_n(sources[side], run, input);
        for (int32_t i = 0; i < run && start.step != 0; ++i)
            input[i] *= start.start + static_cast<float>(i) * start.step;
        predelay.Begin(run);
        outputs[side] = predelay.GetOutputs()[0];
        predelay.End();
    }
    return outputs;
}

// Mixes the sources and the echoes of a tap into the outputs and into its delay line.
void RDelayTaps::MixTap(Tap& tap, Inputs sources, float* const* outputs, bool isFirst,
                        int32_t run) const noexcept {
    tap.line.Begin(run);
    std::array<const float*, 2> predelayed;
    if (channelCount == 2) {
        predelayed = Predelay(tap, sources, run);
        sources = predelayed.data();
    }
    std::array<float*, maximalChannelCount> lines;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        lines[channel] = tap.line.GetInput(channel);
    const REchoSignals signals{channelCount, sources, tap.line.GetOutputs().data(),
                               lines.data(), outputs, !isFirst};
    RMixEchoes(tap.oldWeights, tap.weights, tap.fade.Advance(run), signals, run);
}

// Processes the new sound in the delay lines, before it counts as recorded.
void RDelayTaps::ProcessLoops(int32_t run) noexcept {
    std::array<float*, tapCount * maximalChannelCount> memory;
    const std::span signals = std::span(memory).first(static_cast<size_t>(tapCount * channelCount));
    for (int32_t i = 0; i < tapCount * channelCount; ++i) {
        Tap& tap = taps[i / channelCount];
        signals[i] = tap.isActive ? tap.line.GetInput(i % channelCount) : nullptr;
    }
    constexpr float loudest = 10;  // a resonant loop may grow up to here
    loopBandPass.Process(signals, loudest, run);
    saturator.Process(signals, run);

    for (Tap& tap : taps) {
        if (!tap.isActive) continue;
        if (!tap.hold.IsOff()) {
            const RRamp held = tap.hold.Advance(run);
            for (int32_t channel = 0; channel < channelCount; ++channel)
                RCrossfade(held, tap.line.GetOutputs()[channel], tap.line.GetInput(channel), run);
        }
        tap.line.End();
    }
}
