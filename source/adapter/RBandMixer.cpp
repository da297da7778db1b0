#include "adapter/RBandMixer.h"

#include <algorithm>
#include <utility>

#include "dsp/crossovers/RIirCrossover.h"
#include "dsp/crossovers/RLinearPhaseCrossover.h"
#include "vector/core/RSimd.h"
#include "vector/core/Vectors.h"

namespace {

std::unique_ptr<RCrossover> MakeCrossover(RCrossoverKind kind) {
    if (kind == RCrossoverKind::Analog) return std::make_unique<RIirCrossover>();
    return std::make_unique<RLinearPhaseCrossover>(kind == RCrossoverKind::Hybrid);
}

using Ramp = RGainGlide::Ramp;

// Calls work(frame, gain) for each frame.
template <class Work>
void ForEachFrame(const Ramp& ramp, int32_t frames, const Work& work) {
    const auto target = static_cast<float>(ramp.target), step = static_cast<float>(ramp.step);
#pragma GCC ivdep
    for (int32_t i = 0; i < frames; ++i)
        work(i, target - static_cast<float>(ramp.framesLeft - i - 1) * step);
}

void Scale(float* sound, const Ramp& gain, int32_t frames) {
    if (gain.IsAlways(1)) return;
    if (gain.IsFlat()) return RSimdScale(sound, sound, frames, static_cast<float>(gain.target));
    ForEachFrame(gain, frames, [=](int32_t i, float factor) { sound[i] *= factor; });
}

void AddScaled(float* sound, const float* other, const Ramp& gain, int32_t frames) {
    if (gain.IsAlways(0)) return;
    if (gain.IsFlat()) return RSimdMulAdd(sound, other, frames, static_cast<float>(gain.target));
    ForEachFrame(gain, frames, [=](int32_t i, float factor) { sound[i] += factor * other[i]; });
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

RBandMixer::Splitter::Splitter(RCrossoverKind newKind, const RChannelLayout& layout, double newSampleRate)
    : kind(newKind),
      channelCount(layout.channelCount),
      processedCount(layout.processedCount),
      sampleRate(newSampleRate),
      crossover(MakeCrossover(kind)) {
    crossover->Prepare(processedCount, sampleRate, channelCount - processedCount);
}

void RBandMixer::Prepare(const RChannelLayout& newLayout, double newSampleRate) {
    layout = newLayout;
    channelCount = static_cast<size_t>(layout.processedCount);
    sampleRate = newSampleRate;

    constexpr int32_t stride = maximalRun + 24;  // a power of two would cause cache conflicts
    memory.assign(channelCount * (2 * RBands::maximalCount + 1) * stride, 0);
    float* next = memory.data();
    const auto take = [&](RChannelPointers& table) {
        for (size_t channel = 0; channel < channelCount; ++channel, next += stride)
            table[channel] = next;
    };
    for (int32_t band = 0; band < RBands::maximalCount; ++band) {
        take(bands[band].sound.input);
        take(bands[band].sound.output);
    }
    take(fullSpectrum);

    if (splitter.Fits(settings.crossover, layout, sampleRate))
        splitter.crossover->Reset();
    else
        splitter = Splitter(settings.crossover, layout, sampleRate);
    UpdateCrossover();
    bands.Prepare(layout.processedCount, sampleRate);

    output.Prepare(sampleRate);
    run.frames = framesInGrid = 0;
    isNew = true;
}

void RBandMixer::JumpToSettings() {
    activeCount = bands.Count();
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
        sound.isInterrupted = false;
        for (RDeclicker& declicker : sound.declickers)
            declicker.Skip();
    }
}

RBandMixer::Targets RBandMixer::GetTargets(int32_t band) {
    RBand& item = bands[band];
    const double wet = settings.wet.Get();
    const double gain = item.sound.ownGain.Get(item.gain.GetValue());
    const bool isAudible = band < bands.Count() && !item.isMuted;
    return {
        // If the user wants it, the gains and panoramas of the bands fade away together with the wet level.
        .gain = inputGain.Get(settings.inputGain.GetValue()) *
                (settings.wetScalesGains ? 1 + wet * (gain - 1) : gain),
        .panorama = item.panorama.GetValue() * (settings.wetScalesPanoramas ? wet : 1),
        .wet = isAudible && !item.isBypassed ? wet : 0,
        .dry = !isAudible        ? 0
               : item.isBypassed ? 1
                                 : settings.dry.Get(),
        .expanded = bands.GetExpanded() == band ? 1.0 : 0.0,
    };
}

void RBandMixer::UpdateCrossover() {
    const auto frequencies = bands.GetLimitFrequencies();
    const auto limits = std::span(frequencies).first(static_cast<size_t>(bands.Count() - 1));
    if (!splitter.crossover->Design(limits, settings.slope)) return;
    for (int32_t band = 0; band < RBands::maximalCount; ++band)
        bands[band].sound.isInterrupted = true;
}

void RBandMixer::Reset(bool keepsFrozen) {
    splitter.crossover->Reset();
    bands.ResetSound(keepsFrozen);
    run.frames = framesInGrid = 0;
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

void RBandMixer::Process(const RHostTime& time, const float* const* inputs, float* const* outputs,
                         int32_t frames) {
    // Drops the run of a block that has failed.
    if (run.frames > 0 && inputs[0] != run.inputs[0] + run.frames) run.frames = 0;
    for (int32_t start = 0, count; start < frames; start += count) {
        if (run.frames == 0) {
            BeginRun(GetTime(time, start));
            for (size_t channel = 0; channel < channelCount; ++channel) {
                run.inputs[channel] = inputs[channel] + start;
                run.outputs[channel] = outputs[channel] + start;
            }
        }
        const int32_t availableFrames = maximalRun - framesInGrid - run.frames;
        count = std::min(availableFrames, frames - start);
        run.frames += count;
        if (count == availableFrames) CompleteOutputs();
    }
}

RHostTime RBandMixer::GetTime(const RHostTime& time, int32_t frame) const noexcept {
    RHostTime later = time;
    if (frame > 0 && time.position >= 0) later.position += frame * time.tempo / (sampleRate * 60);
    return later;
}

void RBandMixer::BeginRun(const RHostTime& time) {
    run.time = time;
    run.splitFrames = run.mixedFrames = 0;
    if (std::exchange(isNew, false)) JumpToSettings();
    JoinInterruptedBands();
    while (activeCount > bands.Count() && bands[activeCount - 1].sound.IsSilent())
        bands[--activeCount].sound.inputFrames = 0;
    activeCount = std::max(activeCount, bands.Count());
    for (int32_t band = 0; band < activeCount; ++band)
        bands[band].sound.playedFrames = 0;
}

void RBandMixer::PlayUntilNow(int32_t part) {
    if (part == Everything)
        MixBands(run.frames);
    else if (part == Crossover)
        SplitBands(run.frames);
    else if (part < activeCount)
        PlayBand(part, run.frames);
}

void RBandMixer::CompleteOutputs() {
    if (run.frames == 0) return;
    MixBands(run.frames);
    for (int32_t band = 0; band < activeCount; ++band)
        bands[band].sound.inputFrames = run.frames;
    if (listener)
        listener->ReceiveChannels(RSoundListener::Output, layout.processedCount, run.outputs.data(),
                                  run.frames);
    if (listener && bands[0].effect->GetDescription().reportsGainReduction) ReportGainReduction();
    framesInGrid = (framesInGrid + run.frames) % maximalRun;
    run.frames = 0;
}

void RBandMixer::ReportGainReduction() const {
    for (int32_t channel = 0; channel < static_cast<int32_t>(channelCount); ++channel) {
        float maximum = 0;
        for (int32_t band = 0; band < activeCount; ++band)
            maximum = std::max(maximum, bands[band].effect->TakeGainReduction(channel));
        listener->ReceiveGainReduction(channel, maximum, run.frames);
    }
}

// A jump in the input of a delay would return with every echo.
void RBandMixer::JoinInterruptedBands() {
    for (int32_t band = 0; band < RBands::maximalCount; ++band) {
        RBand::Sound& sound = bands[band].sound;
        if (!std::exchange(sound.isInterrupted, false)) continue;
        for (size_t channel = 0; channel < channelCount; ++channel)
            sound.declickers[channel].Begin(
                sound.inputFrames > 0 ? sound.input[channel][sound.inputFrames - 1] : 0);
    }
}

void RBandMixer::SplitBands(int32_t end) {
    const int32_t frames = end - run.splitFrames;
    if (frames <= 0) return;
    std::array<const float*, RChannelLayout::groupStride> inputs;
    std::array<RChannelPointers, RBands::maximalCount> split;
    std::array<float* const*, RBands::maximalCount> tables;
    for (size_t channel = 0; channel < channelCount; ++channel)
        inputs[channel] = run.inputs[channel] + run.splitFrames;
    for (size_t band = 0; band < split.size(); ++band) {
        for (size_t channel = 0; channel < channelCount; ++channel)
            split[band][channel] = bands[static_cast<int32_t>(band)].sound.input[channel] + run.splitFrames;
        tables[band] = split[band].data();
    }
    splitter.crossover->Process(inputs.data(), tables.data(), frames);
    // Removed bands get silence, because their echoes continue.
    for (int32_t band = bands.Count(); band < activeCount; ++band)
        for (size_t channel = 0; channel < channelCount; ++channel)
            std::fill_n(split[static_cast<size_t>(band)][channel], frames, 0.0f);
    ExpandBands(end);
    run.splitFrames = end;
}

void RBandMixer::ExpandBands(int32_t end) {
    const int32_t expanded = bands.GetExpanded();
    bool isSpectrumReady = false;
    for (int32_t band = 0; band < activeCount; ++band) {
        RBand::Sound& sound = bands[band].sound;
        if (expanded != band && sound.expanded.IsAt(0)) continue;
        if (!isSpectrumReady) {
            for (size_t channel = 0; channel < channelCount; ++channel) {
                float* const sum = fullSpectrum[channel] + run.splitFrames;
                std::fill_n(sum, end - run.splitFrames, 0.0f);
                for (int32_t other = 0; other < activeCount; ++other)
                    AddScaled(sum, bands[other].sound.input[channel] + run.splitFrames, {1},
                              end - run.splitFrames);
            }
            isSpectrumReady = true;
        }
        sound.expanded.Move(
            expanded == band, run.splitFrames, end, [&](int32_t first, int32_t count, const Ramp& amount) {
                for (size_t channel = 0; channel < channelCount; ++channel) {
                    Scale(sound.input[channel] + first, {1 - amount.target, -amount.step, amount.framesLeft},
                          count);
                    AddScaled(sound.input[channel] + first, fullSpectrum[channel] + first, amount, count);
                }
            });
    }
}

void RBandMixer::PlayBand(int32_t band, int32_t end) {
    RBand& item = bands[band];
    RBand::Sound& sound = item.sound;
    const int32_t begin = sound.playedFrames, frames = end - begin;
    if (frames <= 0) return;
    SplitBands(end);
    sound.playedFrames = end;

    const Targets targets = GetTargets(band);
    sound.gain.Move(targets.gain, begin, end, [&](int32_t first, int32_t count, const Ramp& gain) {
        for (size_t channel = 0; channel < channelCount; ++channel)
            Scale(sound.input[channel] + first, gain, count);
    });
    sound.panorama.Move(targets.panorama, begin, end,
                        [&](int32_t first, int32_t count, const Ramp& panorama) {
                            if (channelCount == 2)
                                Pan(sound.input[0] + first, sound.input[1] + first, panorama, count);
                        });

    RChannelPointers inputs, outputs;
    for (size_t channel = 0; channel < channelCount; ++channel) {
        inputs[channel] = sound.input[channel] + begin;
        outputs[channel] = sound.output[channel] + begin;
        sound.declickers[channel].Process(inputs[channel], frames);
    }
    item.effect->ProcessWithParameters(GetTime(run.time, begin), inputs.data(), outputs.data(), frames);

    sound.wet.Move(targets.wet, begin, end, [&](int32_t first, int32_t count, const Ramp& wet) {
        for (size_t channel = 0; channel < channelCount; ++channel)
            Scale(sound.output[channel] + first, wet, count);
    });
    sound.dry.Move(targets.dry, begin, end, [&](int32_t first, int32_t count, const Ramp& dry) {
        for (size_t channel = 0; channel < channelCount; ++channel)
            AddScaled(sound.output[channel] + first, sound.input[channel] + first, dry, count);
    });
    if (listener)
        listener->ReceiveChannels(RSoundListener::FirstBand + band, layout.processedCount, outputs.data(),
                                  frames);
}

// Adds the bands in their order, whichever was computed first, because sums of floats depend on it.
void RBandMixer::MixBands(int32_t end) {
    const int32_t frames = end - run.mixedFrames;
    if (frames <= 0) return;
    for (int32_t band = 0; band < activeCount; ++band) {
        PlayBand(band, end);
        for (size_t channel = 0; channel < channelCount; ++channel)
            RVecAddInPlaceFloat(bands[band].sound.output[channel] + run.mixedFrames,
                                run.outputs[channel] + run.mixedFrames, frames);
    }
    const double target = outputGain.Get(settings.outputGain.GetValue());
    output.Move(target, run.mixedFrames, end, [&](int32_t first, int32_t count, const Ramp& gain) {
        for (size_t channel = 0; channel < channelCount; ++channel)
            Scale(run.outputs[channel] + first, gain, count);
    });
    run.mixedFrames = end;
}
