#include "adapter/RBandMixer.h"

#include <algorithm>
#include <cmath>

#include "dsp/crossovers/RIirCrossover.h"
#include "dsp/crossovers/RLinearPhaseCrossover.h"
#include "values/RUnitText.h"
#include "vector/core/RSimd.h"

namespace {

double FromDecibels(double decibels) {
    return std::pow(10, decibels / 20);
}

RPluginParameter MakeLevel(const RString& name) {
    return {.name = name,
            .value = RParameterValue::MakeFloat(0, 1, 1, &RUnit::Percents),
            .isRandomizable = false};
}

RPluginParameter MakeGain(const RString& name) {
    RPluginParameter gain{
        .name = name, .value = RParameterValue::MakeFloat(-24, 24, 0), .isRandomizable = false};
    gain.value.format = "{+0.2} dB";
    return gain;
}

std::unique_ptr<RCrossover> MakeCrossover(RCrossoverKind kind) {
    if (kind == RCrossoverKind::Analog) return std::make_unique<RIirCrossover>();
    return std::make_unique<RLinearPhaseCrossover>(kind == RCrossoverKind::Hybrid);
}

RGainGlide::Ramp Multiply(const RGainGlide::Ramp& a, const RGainGlide::Ramp& b) {
    return {a.from * b.from, a.to * b.to};
}

// target += source * ramp
void AddRamp(float* target, const float* source, const RGainGlide::Ramp& ramp, int32_t frames) {
    if (ramp.IsFlat()) {
        if (ramp.to != 0) RSimdMulAdd(target, source, frames, static_cast<float>(ramp.to));
        return;
    }
    const auto from = static_cast<float>(ramp.from);
    const auto step = static_cast<float>((ramp.to - ramp.from) / frames);
#pragma GCC ivdep
    for (int32_t i = 0; i < frames; ++i)
        target[i] += source[i] * (from + static_cast<float>(i + 1) * step);
}

void ScaleRamp(float* target, const float* source, const RGainGlide::Ramp& ramp, int32_t frames) {
    if (ramp.IsFlat()) return RSimdScale(target, source, frames, static_cast<float>(ramp.to));
    const double step = (ramp.to - ramp.from) / frames;
    RFloatGainRamp(target, source, frames, static_cast<float>(ramp.from + step), static_cast<float>(step));
}

// To the left (below 0) the right channel moves into the left one, and the other way round.
void Pan(float* left, float* right, const RGainGlide::Ramp& panorama, int32_t frames) {
    const auto from = static_cast<float>(panorama.from);
    const auto step = static_cast<float>((panorama.to - panorama.from) / frames);
#pragma GCC ivdep
    for (int32_t i = 0; i < frames; ++i) {
        const float position = from + static_cast<float>(i + 1) * step;
        const float toLeft = std::max(0.0f, -position) * right[i];
        const float toRight = std::max(0.0f, position) * left[i];
        left[i] += toLeft - toRight;
        right[i] += toRight - toLeft;
    }
}

}  // namespace

RMixSettings::RMixSettings()
    : wet{MakeLevel("Wet")},
      dry{MakeLevel("Dry")},
      inputGain(MakeGain("Input gain")),
      outputGain(MakeGain("Output gain")) {}

void RBandMixer::Prepare(const RChannelLayout& layout, double newSampleRate) {
    channelCount = layout.processedCount;
    sampleRate = newSampleRate;
    for (int32_t band = 0; band < RBands::maximalCount; ++band) {
        RAudioEffectPlugin& effect = *bands[band].effect;
        effect.Prepare(std::max(1, channelCount), sampleRate);
        effect.UpdateParameters();
        effect.ApplyParameterValues();
    }

    const auto channels = static_cast<size_t>(channelCount);
    memory.assign(channels * (RBands::maximalCount + 2) * maximalRun, 0);
    float* next = memory.data();
    const auto take = [&](Channels& table) {
        for (size_t channel = 0; channel < channels; ++channel, next += maximalRun)
            table[channel] = next;
    };
    for (size_t band = 0; band < bandInputs.size(); ++band) {
        take(bandInputs[band]);
        bandTables[band] = bandInputs[band].data();
    }
    take(effectInputs);
    take(effectOutputs);

    crossover = MakeCrossover(settings.crossover);
    crossover->Prepare(channelCount, sampleRate);
    UpdateCrossover();
    for (RGainGlide* const glide : {&wet, &dry, &input, &output})
        glide->Prepare(sampleRate);
    for (Mix& mix : mixes)
        for (RGainGlide* const glide : {&mix.gain, &mix.panorama, &mix.audible, &mix.bypassed, &mix.expanded})
            glide->Prepare(sampleRate);
    JumpToSettings();
}

void RBandMixer::JumpToSettings() {
    bandCount = bands.Count();
    wet.Jump(settings.wet.Get());
    dry.Jump(settings.dry.Get());
    input.Jump(FromDecibels(settings.inputGain.GetValue()));
    output.Jump(FromDecibels(settings.outputGain.GetValue()));
    for (int32_t band = 0; band < RBands::maximalCount; ++band) {
        Mix& mix = mixes[static_cast<size_t>(band)];
        mix.gain.Jump(FromDecibels(bands[band].gain.GetValue()));
        mix.panorama.Jump(bands[band].panorama.GetValue());
        mix.audible.Jump(!bands[band].isMuted);
        mix.bypassed.Jump(bands[band].isBypassed);
        mix.expanded.Jump(bands.GetExpanded() == band);
    }
}

void RBandMixer::UpdateCrossover() {
    const auto edges = bands.GetEdges();
    crossover->Design(std::span(edges).first(static_cast<size_t>(bands.Count() - 1)), settings.slope);
}

void RBandMixer::Reset() {
    crossover->Reset();
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        bands[band].effect->Reset();
}

int32_t RBandMixer::GetLatency() const noexcept {
    return settings.crossover != RCrossoverKind::Analog && bands.Count() > 1 ? RLinearPhaseCrossover::latency
                                                                             : 0;
}

void RBandMixer::Process(const RHostTime& time, const float* const* hostInputs, float* const* hostOutputs,
                         int32_t frames) {
    const auto channels = static_cast<size_t>(channelCount);
    RHostTime now = time;
    for (int32_t start = 0; start < frames; start += maximalRun) {
        for (size_t channel = 0; channel < channels; ++channel) {
            inputs[channel] = hostInputs[channel] + start;
            outputs[channel] = hostOutputs[channel] + start;
        }
        const int32_t run = std::min(maximalRun, frames - start);
        ProcessRun(now, run);
        if (now.position >= 0) now.position += run * now.tempo / (sampleRate * 60);
    }
}

void RBandMixer::ProcessRun(const RHostTime& time, int32_t frames) {
    BeginNewBands();
    crossover->Process(inputs.data(), bandTables.data(), frames);
    const Ramps ramps{wet.Next(settings.wet.Get(), frames), dry.Next(settings.dry.Get(), frames),
                      input.Next(FromDecibels(settings.inputGain.GetValue()), frames),
                      output.Next(FromDecibels(settings.outputGain.GetValue()), frames)};
    for (int32_t band = 0; band < bandCount; ++band)
        ProcessBand(band, time, ramps, frames);
}

// What such a band had to say when it was last in use is long past.
void RBandMixer::BeginNewBands() {
    for (; bandCount < bands.Count(); ++bandCount) {
        bands[bandCount].effect->Reset();
        mixes[static_cast<size_t>(bandCount)].audible.Jump(0);
    }
    bandCount = bands.Count();
}

void RBandMixer::ProcessBand(int32_t band, const RHostTime& time, const Ramps& ramps, int32_t frames) {
    RBand& it = bands[band];
    Mix& mix = mixes[static_cast<size_t>(band)];
    ShapeInput(band, ramps, frames);

    it.effect->UpdateIfPending();
    it.effect->Process(time, effectInputs.data(), effectOutputs.data(), frames);

    const int32_t expanded = bands.GetExpanded();
    const auto audible = mix.audible.Next(!it.isMuted && (expanded < 0 || expanded == band), frames);
    const auto bypassed = mix.bypassed.Next(it.isBypassed, frames);
    const auto level = Multiply(audible, ramps.output);
    const auto wetLevel =
        Multiply(level, {(1 - bypassed.from) * ramps.wet.from, (1 - bypassed.to) * ramps.wet.to});
    const auto dryLevel = Multiply(level, {bypassed.from + (1 - bypassed.from) * ramps.dry.from,
                                           bypassed.to + (1 - bypassed.to) * ramps.dry.to});
    for (size_t channel = 0; channel < static_cast<size_t>(channelCount); ++channel) {
        AddRamp(outputs[channel], effectOutputs[channel], wetLevel, frames);
        AddRamp(outputs[channel], effectInputs[channel], dryLevel, frames);
    }
}

// The band as its effect gets it.
void RBandMixer::ShapeInput(int32_t band, const Ramps& ramps, int32_t frames) {
    Mix& mix = mixes[static_cast<size_t>(band)];
    // Without echoes the gains and panoramas of the bands do nothing, if the user wants it so.
    const auto scale = [](double amount, double gain) { return 1 + amount * (gain - 1); };
    auto gain = mix.gain.Next(FromDecibels(bands[band].gain.GetValue()), frames);
    if (settings.wetScalesGains) gain = {scale(ramps.wet.from, gain.from), scale(ramps.wet.to, gain.to)};
    gain = Multiply(gain, ramps.input);
    auto panorama = mix.panorama.Next(bands[band].panorama.GetValue(), frames);
    if (settings.wetScalesPanoramas) panorama = Multiply(panorama, ramps.wet);
    const auto expanded = mix.expanded.Next(bands.GetExpanded() == band, frames);

    for (size_t channel = 0; channel < static_cast<size_t>(channelCount); ++channel) {
        float* const target = effectInputs[channel];
        ScaleRamp(target, bandInputs[static_cast<size_t>(band)][channel], gain, frames);
        if (expanded.IsFlat() && expanded.to == 0) continue;
        for (int32_t other = 0; other < bandCount; ++other)
            if (other != band)
                AddRamp(target, bandInputs[static_cast<size_t>(other)][channel], Multiply(gain, expanded),
                        frames);
    }
    if (channelCount == 2 && !(panorama.IsFlat() && panorama.to == 0))
        Pan(effectInputs[0], effectInputs[1], panorama, frames);
}
