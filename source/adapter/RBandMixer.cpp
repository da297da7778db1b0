#include "adapter/RBandMixer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/crossovers/RIirCrossover.h"
#include "dsp/crossovers/RLinearPhaseCrossover.h"
#include "vector/core/RSimd.h"

namespace {

std::unique_ptr<RCrossover> MakeCrossover(RCrossoverKind kind) {
    if (kind == RCrossoverKind::Analog) return std::make_unique<RIirCrossover>();
    return std::make_unique<RLinearPhaseCrossover>(kind == RCrossoverKind::Hybrid);
}

using Ramp = RGainGlide::Ramp;

// Calls work(frame, gain) for each frame.
template <class Work>
void ForEachFrame(const Ramp& ramp, int32_t frames, const Work& work) {
    const auto from = static_cast<float>(ramp.from);
    const auto step = static_cast<float>((ramp.to - ramp.from) / frames);
#pragma GCC ivdep
    for (int32_t i = 0; i < frames; ++i)
        work(i, from + static_cast<float>(i + 1) * step);
}

void Scale(float* sound, const Ramp& gain, int32_t frames) {
    if (gain.IsAlways(1)) return;
    if (gain.IsFlat()) return RSimdScale(sound, sound, frames, static_cast<float>(gain.to));
    ForEachFrame(gain, frames, [=](int32_t i, float now) { sound[i] *= now; });
}

void AddScaled(float* sound, const float* other, const Ramp& gain, int32_t frames) {
    if (gain.IsAlways(0)) return;
    if (gain.IsFlat()) return RSimdMulAdd(sound, other, frames, static_cast<float>(gain.to));
    ForEachFrame(gain, frames, [=](int32_t i, float now) { sound[i] += now * other[i]; });
}

// To the left (below 0) the right channel moves into the left one, and the other way round.
void Pan(float* left, float* right, const Ramp& panorama, int32_t frames) {
    if (panorama.IsAlways(0)) return;
    ForEachFrame(panorama, frames, [=](int32_t i, float position) {
        const float toLeft = std::max(0.0f, -position) * right[i];
        const float toRight = std::max(0.0f, position) * left[i];
        left[i] += toLeft - toRight;
        right[i] += toRight - toLeft;
    });
}

}  // namespace

RBandMixer::Splitter::Splitter(RCrossoverKind newKind, int32_t newChannelCount, double newSampleRate)
    : kind(newKind),
      channelCount(newChannelCount),
      sampleRate(newSampleRate),
      crossover(MakeCrossover(kind)) {
    crossover->Prepare(channelCount, sampleRate);
}

void RBandMixer::Prepare(const RChannelLayout& newLayout, double newSampleRate) {
    layout = newLayout;
    channelCount = static_cast<size_t>(layout.processedCount);
    sampleRate = newSampleRate;

    memory.assign(channelCount * (RBands::maximalCount + 2) * maximalRun, 0);
    float* next = memory.data();
    const auto take = [&](RChannelPointers& table) {
        for (size_t channel = 0; channel < channelCount; ++channel, next += maximalRun)
            table[channel] = next;
    };
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        take(bands[band].sound.input);
    take(wholeSpectrum);
    take(effectOutputs);

    if (splitter.Fits(settings.crossover, layout.processedCount, sampleRate))
        splitter.crossover->Reset();
    else
        splitter = Splitter(settings.crossover, layout.processedCount, sampleRate);
    UpdateCrossover();
    bands.Prepare(layout.processedCount, sampleRate);

    output.Prepare(sampleRate);
    isNew = true;
}

void RBandMixer::JumpToSettings() {
    soundingCount = bands.Count();
    output.Jump(outputGain.Get(settings.outputGain.GetValue()));
    for (int32_t band = 0; band < RBands::maximalCount; ++band) {
        const Targets targets = GetTargets(band);
        RBand::Sound& sound = bands[band].sound;
        sound.gain.Jump(targets.gain);
        sound.panorama.Jump(targets.panorama);
        sound.wet.Jump(targets.wet);
        sound.dry.Jump(targets.dry);
        sound.expanded.Jump(targets.expanded);
        sound.inputFrames = 0;
    }
}

RBandMixer::Targets RBandMixer::GetTargets(int32_t band) {
    RBand& it = bands[band];
    const double wet = settings.wet.Get();
    const double gain = it.sound.ownGain.Get(it.gain.GetValue());
    const int32_t expanded = bands.GetExpanded();
    const bool isHeard = band < bands.Count() && !it.isMuted && (expanded < 0 || expanded == band);
    return {
        // Without echoes the gains and panoramas of the bands do nothing, if the user wants it so.
        .gain = inputGain.Get(settings.inputGain.GetValue()) *
                (settings.wetScalesGains ? 1 + wet * (gain - 1) : gain),
        .panorama = it.panorama.GetValue() * (settings.wetScalesPanoramas ? wet : 1),
        .wet = isHeard && !it.isBypassed ? wet : 0,
        .dry = !isHeard        ? 0
               : it.isBypassed ? 1
                               : settings.dry.Get(),
        .expanded = expanded == band ? 1.0 : 0.0,
    };
}

void RBandMixer::UpdateCrossover() {
    const auto frequencies = bands.GetLimitFrequencies();
    RCrossover& crossover = *splitter.crossover;
    const int32_t latency = crossover.GetLatency();
    crossover.Design(std::span(frequencies).first(static_cast<size_t>(bands.Count() - 1)), settings.slope);
    if (crossover.GetLatency() == latency) return;
    // With another latency all bands begin anew.
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        bands[band].sound.isInterrupted = true;
}

void RBandMixer::Reset(bool keepsFrozen) {
    splitter.crossover->Reset();
    bands.ResetSound(keepsFrozen);
    isNew = true;
}

int32_t RBandMixer::GetLatency() const noexcept {
    int32_t latency = 0;
    for (int32_t band = 0; band < bands.Count(); ++band)
        latency = std::max(latency, bands[band].effect->GetLatency());
    const bool isDelayedByCrossover = settings.crossover != RCrossoverKind::Analog && bands.Count() > 1;
    return latency + (isDelayedByCrossover ? RLinearPhaseCrossover::latency : 0);
}

// --- Sound ------------------------------------------------------------------------------------------------

void RBandMixer::Process(const RHostTime& time, const float* const* hostInputs, float* const* hostOutputs,
                         int32_t frames) {
    if (listener) {
        Hear(RSoundListener::Input, hostInputs, frames);
        if (layout.inputGroups > 1)
            Hear(RSoundListener::SideChain, hostInputs + RChannelLayout::GetPlace(1, 0), frames);
    }
    RHostTime now = time;
    for (int32_t start = 0; start < frames; start += maximalRun) {
        for (size_t channel = 0; channel < channelCount; ++channel) {
            inputs[channel] = hostInputs[channel] + start;
            outputs[channel] = hostOutputs[channel] + start;
        }
        const int32_t run = std::min(maximalRun, frames - start);
        ProcessRun(now, run);
        if (now.position >= 0) now.position += run * now.tempo / (sampleRate * 60);
    }
    if (listener) Hear(RSoundListener::Output, hostOutputs, frames);
}

void RBandMixer::Hear(int32_t place, const float* const* sound, int32_t frames) const {
    for (size_t channel = 0; channel < channelCount; ++channel)
        listener->Hear(place, static_cast<int32_t>(channel), sound[channel], frames);
}

void RBandMixer::ProcessRun(const RHostTime& time, int32_t frames) {
    if (std::exchange(isNew, false)) JumpToSettings();
    JoinInterruptedBands();
    SplitBands(frames);
    ExpandBands(frames);
    for (int32_t band = 0; band < soundingCount; ++band)
        ProcessBand(band, time, frames);
    const Ramp gain = output.Next(outputGain.Get(settings.outputGain.GetValue()), frames);
    for (size_t channel = 0; channel < channelCount; ++channel)
        Scale(outputs[channel], gain, frames);
}

// Each jump in the input of a delay would come back with every echo.
void RBandMixer::JoinInterruptedBands() {
    constexpr double fadeSeconds = 0.005;
    for (int32_t band = 0; band < RBands::maximalCount; ++band) {
        RBand::Sound& sound = bands[band].sound;
        if (!std::exchange(sound.isInterrupted, false)) continue;
        for (size_t channel = 0; channel < channelCount; ++channel)
            sound.joints[channel].Begin(sound.input[channel], sound.inputFrames,
                                        static_cast<int32_t>(fadeSeconds * sampleRate));
    }
}

void RBandMixer::SplitBands(int32_t frames) {
    while (soundingCount > bands.Count() && bands[soundingCount - 1].sound.IsSilent())
        bands[--soundingCount].sound.inputFrames = 0;
    soundingCount = std::max(soundingCount, bands.Count());

    std::array<float* const*, RBands::maximalCount> tables;
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        tables[static_cast<size_t>(band)] = bands[band].sound.input.data();
    splitter.crossover->Process(inputs.data(), tables.data(), frames);
    // Those that are gone still have echoes.
    for (int32_t band = bands.Count(); band < soundingCount; ++band)
        for (size_t channel = 0; channel < channelCount; ++channel)
            std::fill_n(bands[band].sound.input[channel], frames, 0.0f);
}

void RBandMixer::ExpandBands(int32_t frames) {
    bool isWholeKnown = false;
    for (int32_t band = 0; band < soundingCount; ++band) {
        RBand::Sound& sound = bands[band].sound;
        const Ramp share = sound.expanded.Next(bands.GetExpanded() == band, frames);
        if (share.IsAlways(0)) continue;
        for (size_t channel = 0; channel < channelCount; ++channel) {
            float* const whole = wholeSpectrum[channel];
            if (!isWholeKnown) {
                std::fill_n(whole, frames, 0.0f);
                for (int32_t other = 0; other < soundingCount; ++other)
                    AddScaled(whole, bands[other].sound.input[channel], {1, 1}, frames);
            }
            Scale(sound.input[channel], {1 - share.from, 1 - share.to}, frames);
            AddScaled(sound.input[channel], whole, share, frames);
        }
        isWholeKnown = true;
    }
}

void RBandMixer::ProcessBand(int32_t band, const RHostTime& time, int32_t frames) {
    RBand& it = bands[band];
    RBand::Sound& sound = it.sound;
    const Targets targets = GetTargets(band);
    const Ramp gain = sound.gain.Next(targets.gain, frames);
    const Ramp panorama = sound.panorama.Next(targets.panorama, frames);
    const Ramp wet = sound.wet.Next(targets.wet, frames);
    const Ramp dry = sound.dry.Next(targets.dry, frames);

    for (size_t channel = 0; channel < channelCount; ++channel)
        Scale(sound.input[channel], gain, frames);
    if (channelCount == 2) Pan(sound.input[0], sound.input[1], panorama, frames);
    for (size_t channel = 0; channel < channelCount; ++channel)
        sound.joints[channel].Process(sound.input[channel], frames);
    sound.inputFrames = frames;

    it.effect->ProcessWithParameters(time, sound.input.data(), effectOutputs.data(), frames);

    for (size_t channel = 0; channel < channelCount; ++channel) {
        Scale(effectOutputs[channel], wet, frames);
        AddScaled(effectOutputs[channel], sound.input[channel], dry, frames);
        AddScaled(outputs[channel], effectOutputs[channel], {1, 1}, frames);
    }
    if (listener) Hear(RSoundListener::FirstBand + band, effectOutputs.data(), frames);
}
