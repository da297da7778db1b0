#include "effect/RDelayTaps.h"

#include <algorithm>
#include <span>
#include <utility>

void RDelayTaps::Prepare(int32_t newChannelCount, double sampleRate, int32_t longest,
                         int32_t longestPredelay) {
    channelCount = newChannelCount;
    fadeLength = RGetFadeLength(sampleRate);
    for (Tap& tap : taps) {
        tap.line.Prepare(channelCount, longest, sampleRate);
        tap.predelay.Prepare(channelCount == 2 ? longestPredelay : 1, sampleRate);
    }
    saturator.Setup(4, 0);
    saturator.evenHarmonics = 0.7f;
    saturator.Prepare(sampleRate);
    Reset();
}

void RDelayTaps::Reset() noexcept {
    for (int32_t tap = 0; tap < tapCount; ++tap) {
        Forget(tap);
        taps[tap].predelay.Reset();
    }
    inputBandPass.Reset();
    loopBandPass.Reset();
    saturator.Reset();
    isNew = true;
}

void RDelayTaps::Forget(int32_t tap) noexcept {
    taps[tap].line.Reset();
    taps[tap].predelay.Reset(true);
    taps[tap].isActive = false;
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        const int32_t signal = tap * channelCount + channel;
        loopBandPass.Reset(signal);
        saturator.Reset(signal);
    }
}

void RDelayTaps::SetPredelay(int32_t tap, int32_t left, int32_t right) noexcept {
    taps[tap].predelay.Resize(left, right);
}

void RDelayTaps::SetBandPass(const RBandPass::Design& design, bool isInLoop) noexcept {
    const int32_t length = isNew ? 0 : fadeLength;
    inputBandPass.SetDesign(isInLoop ? RBandPass::Design() : design, length);
    loopBandPass.SetDesign(isInLoop ? design : RBandPass::Design(), length);
}

bool RDelayTaps::HasSound() const noexcept {
    return std::any_of(taps.begin(), taps.end(), [](const Tap& tap) { return tap.line.HasSound(); });
}

void RDelayTaps::MoveTo(const Settings& settings, int32_t count) noexcept {
    const int32_t switchFrames = isNew ? 0 : fadeLength;
    const int32_t levelFrames = isNew ? 0 : std::max(fadeLength, count);
    for (int32_t i = 0; i < tapCount; ++i) {
        const Settings::Tap& wanted = settings.taps[i];
        Tap& tap = taps[i];
        tap.isGliding |= tap.feedback.Move(wanted.feedback, levelFrames);
        tap.isGliding |= tap.gain.Move(wanted.gain, levelFrames);
        tap.isGliding |= tap.panorama.Move(wanted.panorama, levelFrames);
        for (int32_t mode = 0; mode < modeCount; ++mode)
            tap.isGliding |= tap.modes[mode].Move(wanted.isOn && mode == wanted.mode, switchFrames);
        tap.hold.Fade(wanted.isFrozen, switchFrames);
        if (!isNew) continue;
        MoveWeights(tap, 0);
        tap.isGliding = true;  // to where it is now
    }
    serial.Move(settings.isSerial && settings.taps[0].isOn, switchFrames);
    saturator.SetAmount(settings.saturation, levelFrames);
    isNew = false;
}

bool RDelayTaps::Tap::IsOff() const noexcept {
    return std::all_of(modes.begin(), modes.end(), [](const RGlide& mode) { return mode.IsOff(); });
}

// To where the levels and the modes are after the run.
void RDelayTaps::MoveWeights(Tap& tap, int32_t run) const noexcept {
    tap.weights = tap.nextWeights;
    tap.isGliding = false;
    const auto advance = [&](RGlide& glide) {
        tap.isGliding |= glide.IsMoving();
        glide.Advance(run);
        return glide.Get();
    };
    const float feedback = advance(tap.feedback);
    const float gain = advance(tap.gain);
    const float panorama = advance(tap.panorama);
    const float byDefault = advance(tap.modes[Default]);
    float classic = advance(tap.modes[Classic]);
    float pingPong = advance(tap.modes[PingPong]);
    const bool isStereo = channelCount == 2;
    if (!isStereo) classic += std::exchange(pingPong, 0.0f);
    const float straight = byDefault + classic;

    // Towards one side the other one fades and crosses over, while that side keeps its level.
    const float level = isStereo ? 2 * gain : gain;
    const float toRight = isStereo ? std::max(0.0f, panorama) : 0;
    const float toLeft = isStereo ? std::max(0.0f, -panorama) : 0;
    const float place[] = {level * (1 - toRight), level * (1 - toLeft), level * toLeft, level * toRight};

    for (size_t i = 0; i < std::size(place); ++i) {
        const bool isSame = i < 2;
        tap.nextWeights.source[i] = (isSame ? byDefault * feedback + classic : 0) + pingPong * place[i];
        tap.nextWeights.echo[i] = feedback * (isSame ? straight : pingPong);
        tap.nextWeights.output[i] = straight * place[i] + (isSame ? pingPong : 0);
    }
}

// So many frames can pass one stage after the other: none comes out of a line before it has gone in, and what
// glides does so until the end.
int32_t RDelayTaps::GetRun(int32_t count) noexcept {
    count = std::min(count, RMaximalRun);
    for (int32_t i = 0; i < tapCount; ++i) {
        Tap& tap = taps[i];
        const int32_t run = tap.IsOff() ? 0 : GetRun(tap, count);  // 0, too, without a length or memory
        if (run > 0) count = run;
        if (run == 0 && tap.isActive) Forget(i);
        tap.isActive = run > 0;
    }
    count = inputBandPass.GetRun(loopBandPass.GetRun(count));
    return saturator.GetRun(serial.GetRun(count));
}

int32_t RDelayTaps::GetRun(Tap& tap, int32_t count) const noexcept {
    count = tap.line.GetRun(count);
    if (channelCount == 2) count = tap.predelay.GetRun(count);
    if (!tap.isGliding) return tap.hold.GetRun(count);
    for (const RGlide& mode : tap.modes)
        count = mode.GetRun(count);
    for (const RGlide* const glide : {&tap.feedback, &tap.gain, &tap.panorama, &tap.hold})
        count = glide->GetRun(count);
    return count;
}

void RDelayTaps::Process(const Settings& settings, const float* const* inputs, float* const* outputs,
                         int32_t count) {
    MoveTo(settings, count);
    for (int32_t first = 0, run; first < count; first += run) {
        run = GetRun(count - first);
        Signals runInputs;
        std::array<float*, maximalChannelCount> runOutputs;
        for (int32_t channel = 0; channel < channelCount; ++channel) {
            runInputs[channel] = inputs[channel] + first;
            runOutputs[channel] = outputs[channel] + first;
        }
        ProcessRun(runInputs, runOutputs.data(), run);
    }
}

void RDelayTaps::ProcessRun(Signals inputs, float* const* outputs, int32_t run) noexcept {
    Memory filtered, serialSources;
    if (!inputBandPass.IsOff()) inputs = FilterInputs(inputs, filtered, run);
    const RRamp fromFirst = serial.Advance(run);
    bool isFirst = true;
    for (Tap& tap : taps) {
        if (!tap.isActive) continue;
        const bool isSerial = !isFirst && (fromFirst.start > 0 || fromFirst.step > 0);
        Pass(tap, isSerial ? FadeToSerial(inputs, outputs, fromFirst, serialSources, run) : inputs, outputs,
             std::exchange(isFirst, false), run);
    }
    if (!isFirst) return ProcessLoops(run);
    for (int32_t channel = 0; channel < channelCount; ++channel)
        std::fill_n(outputs[channel], run, 0.0f);
}

RDelayTaps::Signals RDelayTaps::FilterInputs(const Signals& inputs, Memory& memory, int32_t run) noexcept {
    Signals filtered;
    std::array<float*, maximalChannelCount> signals;
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        std::copy_n(inputs[channel], run, memory[channel].data());
        filtered[channel] = signals[channel] = memory[channel].data();
    }
    inputBandPass.Process(std::span(signals).first(static_cast<size_t>(channelCount)), run);
    return filtered;
}

// What the first tap gives takes the place of the inputs.
RDelayTaps::Signals RDelayTaps::FadeToSerial(const Signals& inputs, const float* const* outputs, RRamp fade,
                                             Memory& memory, int32_t run) const noexcept {
    Signals sources;
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        std::copy_n(inputs[channel], run, memory[channel].data());
        RCrossfade(fade, outputs[channel], memory[channel].data(), run);
        sources[channel] = memory[channel].data();
    }
    return sources;
}

// From the sources and the echoes to the outputs and into the line.
void RDelayTaps::Pass(Tap& tap, Signals sources, float* const* outputs, bool isFirst,
                      int32_t run) const noexcept {
    tap.line.Begin(run);
    if (tap.isGliding) MoveWeights(tap, run);
    if (channelCount == 2) tap.predelay.Process(sources[0], sources[1], run);
    std::array<float*, maximalChannelCount> lines;
    for (int32_t channel = 0; channel < channelCount; ++channel)
        lines[channel] = tap.line.GetInput(channel);
    const REchoSignals signals{sources.data(), tap.line.GetOutputs().data(), lines.data(), outputs, !isFirst};
    RPassEchoes(tap.weights, tap.nextWeights, signals, channelCount, run);
}

// What is in the lines already, before it counts as recorded.
void RDelayTaps::ProcessLoops(int32_t run) noexcept {
    std::array<float*, tapCount * maximalChannelCount> memory;
    const std::span signals = std::span(memory).first(static_cast<size_t>(tapCount * channelCount));
    for (int32_t i = 0; i < tapCount * channelCount; ++i) {
        Tap& tap = taps[i / channelCount];
        signals[i] = tap.isActive ? tap.line.GetInput(i % channelCount) : nullptr;
    }
    loopBandPass.Process(signals, run);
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
