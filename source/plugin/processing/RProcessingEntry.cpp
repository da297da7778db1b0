#include "plugin/processing/RProcessingEntry.h"

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

#include "plugin/processing/ROversampler.h"
#include "vector/core/RSimd.h"

class RProcessingEntry::Oversampling {
public:
    explicit Oversampling(const RProcessingSetup& newSetup) : setup(newSetup) {
        const auto& [choices, layout, sampleRate] = setup;
        oversampler.Prepare(sampleRate, choices.oversamplingFactor, choices.hasLinearPhase);
        const size_t length =
            size_t{RHostChannels::maximalPart} * static_cast<size_t>(choices.oversamplingFactor);
        for (int32_t group = 0; group < std::max(layout.inputGroups, layout.outputGroups); ++group)
            for (int32_t index = 0; index < layout.processedCount; ++index)
                channels[RChannelLayout::GetIndex(group, index)] = std::make_unique<Oversampled>(length);
    }
    bool Fits(const RProcessingSetup& other) const noexcept {
        return setup.choices.oversamplingFactor == other.choices.oversamplingFactor &&
               setup.choices.hasLinearPhase == other.choices.hasLinearPhase && setup.layout == other.layout &&
               setup.sampleRate == other.sampleRate;
    }
    void Reset() noexcept {
        for (const auto& channel : channels)
            if (channel) channel->up = channel->down = {};
    }

    struct Oversampled {
        explicit Oversampled(size_t length) : input(length), output(length) {}

        ROversampler::FilterState up, down;
        std::vector<float> input, output;
    };
    Oversampled& operator[](size_t index) noexcept { return *channels[index]; }
    ROversampler oversampler;

private:
    const RProcessingSetup setup;
    std::array<std::unique_ptr<Oversampled>, RChannelLayout::maximalChannelCount> channels;
};

RProcessingEntry::OversamplingPointer RProcessingEntry::MakeOversampling(const RProcessingSetup& nextSetup) {
    return nextSetup.choices.oversamplingFactor > 1 ? std::make_shared<Oversampling>(nextSetup) : nullptr;
}

template <class Work>
void RProcessingEntry::ForEachProcessed(int32_t groups, const Work& work) {
    for (int32_t group = 0; group < groups; ++group)
        for (int32_t index = 0; index < setup.layout.processedCount; ++index)
            work(channels.Get(group, setup.layout.order[static_cast<size_t>(index)]),
                 RChannelLayout::GetIndex(group, index));
}

// --- Preparation ----------------------------------------------------------------------------------------

void RProcessingEntry::Prepare(const RProcessingSetup& newSetup) {
    setup = newSetup;
    isProcessingNew = true;
    timeline.Prepare(setup.choices.oversamplingFactor);
    channels.Prepare(setup.layout);
    if (setup.choices.isAutoGainOn) autoGain.Prepare(setup.layout.channelCount, setup.sampleRate);

    if (oversampling && oversampling->Fits(setup))
        oversampling->Reset();
    else
        oversampling = MakeOversampling(setup);
    effectInputs.fill(nullptr);
    effectOutputs.fill(nullptr);
}

void RProcessingEntry::SetLatency(int32_t frames) {
    const int32_t factor = setup.choices.oversamplingFactor;
    const int32_t oversamplingLatency = oversampling ? oversampling->oversampler.GetLatency() : 0;
    latency = frames / factor + oversamplingLatency;
    channels.SetLatency(latency);
}

// --- A block --------------------------------------------------------------------------------------------

void RProcessingEntry::Process(const RHostBlock& block) {
    song.sampleRate = setup.sampleRate * setup.choices.oversamplingFactor;
    JoinWithLastBlock(block.isRendered);
    timeline.BeginBlock(block.frames);
    const bool isProcessed = !bypass.IsResting();
    if (isProcessed) BeginEffectProcessing(block.frames);

    for (int32_t start = 0; start < block.frames; start += RHostChannels::maximalPart) {
        const int32_t count = std::min(RHostChannels::maximalPart, block.frames - start);
        channels.Read(block.inputs, start, count);
        if (isProcessed) ProcessPart(count);
        MixWithDry(count);
        isBroken |= !channels.Write(block.outputs, start, count, block.replacing);
    }

    timeline.EndBlock();
    if (isProcessed) {
        nextPosition = song.GetPlayedPosition();
        glides.End();
    } else if (song.isPlaying) {
        song.Advance(block.frames * setup.choices.oversamplingFactor);
    }
}

void RProcessingEntry::JoinWithLastBlock(bool isRendered) {
    const bool isReset = isResetRequested.exchange(false);
    if (isReset) channels.Restart(isRendered);
    const bool wasResting = bypass.IsResting();
    bypass.Begin(isBypassed, latency);
    if (!channels.HasPlayed()) bypass.Skip();
    const bool isResting = bypass.IsResting();

    // The processing gets no sound while it rests, and its old echoes must not return afterwards.
    const bool isCleared = std::exchange(isBroken, false) || isReset;
    if (isCleared) autoGain.Reset();
    if (isCleared || (wasResting && !isResting)) RestartSound(!isCleared);
    if (isReset) effect.RestartModulation();

    channels.Join(isProcessingNew && !isResting, bypass.IsFullyDry());
    if (!isResting) isProcessingNew = false;
}

void RProcessingEntry::RestartSound(bool keepsFrozen) {
    effect.ResetSound(keepsFrozen);
    if (oversampling) oversampling->Reset();
    timeline.Restart();
    isProcessingNew = true;
}

void RProcessingEntry::BeginEffectProcessing(int32_t frames) {
    const int32_t effectFrames = frames * setup.choices.oversamplingFactor;
    const int32_t step = effect.GetGlideStep();
    glideStep = glides.Begin(effectFrames > step ? effectFrames : 0) ? step : 0;

    // When the song starts, stops or jumps, a new step begins at once, so that modulators follow immediately.
    if (!song.ContinuesFrom(nextPosition)) stepLength = 0;
}

// --- A part of a block ----------------------------------------------------------------------------------

void RProcessingEntry::ProcessPart(int32_t frames) {
    const RChannelLayout& layout = setup.layout;
    EncodeInputs(frames);
    if (oversampling) {
        ProcessOversampled(frames);
    } else {
        ForEachProcessed(layout.inputGroups,
                         [&](Channel& channel, size_t index) { effectInputs[index] = channel.source; });
        ForEachProcessed(layout.outputGroups, [&](Channel& channel, size_t index) {
            std::fill_n(channel.output.data(), frames, 0.0f);
            effectOutputs[index] = channel.output.data();
        });
        ProcessSteps(frames);
    }
    CopyUnprocessedChannels(frames);
    DecodeOutputs(frames);
    if (setup.choices.isDifference) SubtractDry(frames);
    if (setup.choices.isAutoGainOn) ApplyAutoGain(frames);
}

void RProcessingEntry::EncodeInputs(int32_t frames) {
    const RChannelLayout& layout = setup.layout;
    if (!layout.isMidSide && !layout.invertsRight) return;
    for (int32_t group = 0; group < layout.inputGroups; ++group) {
        Channel& left = channels.Get(group, 0);
        Channel& right = channels.Get(group, 1);
        float* const changedLeft = left.changedInput.data();
        float* const changedRight = right.changedInput.data();
        if (layout.isMidSide) {
            RSimdMix2x2(changedLeft, changedRight, left.source, right.source, frames, 0.5f, 0.5f, 0.5f,
                        -0.5f);
            left.source = changedLeft;
        } else {
            std::transform(right.source, right.source + frames, changedRight, std::negate());
        }
        right.source = changedRight;
    }
}

void RProcessingEntry::ProcessOversampled(int32_t frames) {
    Oversampling& high = *oversampling;
    ForEachProcessed(setup.layout.inputGroups, [&](Channel& channel, size_t index) {
        high.oversampler.Upsample(high[index].up, channel.source, high[index].input.data(), frames);
        effectInputs[index] = high[index].input.data();
    });
    ForEachProcessed(setup.layout.outputGroups, [&](Channel&, size_t index) {
        std::fill(high[index].output.begin(), high[index].output.end(), 0.0f);
        effectOutputs[index] = high[index].output.data();
    });
    ProcessSteps(frames * setup.choices.oversamplingFactor);

    const float clipLevel = effect.GetClipLevel();
    ForEachProcessed(setup.layout.outputGroups, [&](Channel& channel, size_t index) {
        float* const output = channel.output.data();
        high.oversampler.Downsample(high[index].down, high[index].output.data(), output, frames);
        for (int32_t i = 0; clipLevel >= 0 && i < frames; ++i)
            output[i] = std::clamp(output[i], -clipLevel, clipLevel);
    });
}

void RProcessingEntry::ProcessSteps(int32_t frames) {
    for (int32_t framesLeft = setup.layout.processedCount > 0 ? frames : 0; framesLeft > 0;) {
        if (timeline.ApplyDueEvents() || timeline.IsAtStep(stepLength)) stepLength = effect.BeginStep();
        const int32_t count =
            std::min({framesLeft, timeline.GetFramesToNext(), timeline.GetFramesToStep(stepLength),
                      timeline.GetFramesToStep(glideStep)});
        effect.Process(effectInputs.data(), effectOutputs.data(), count);
        timeline.Advance(count);
        if (song.isPlaying) song.Advance(count);
        glides.Advance(count);
        framesLeft -= count;
        if (framesLeft == 0) return effect.CompleteOutputs();
        ForEachProcessed(setup.layout.inputGroups,
                         [&](Channel&, size_t index) { effectInputs[index] += count; });
        ForEachProcessed(setup.layout.outputGroups,
                         [&](Channel&, size_t index) { effectOutputs[index] += count; });
    }
}

void RProcessingEntry::CopyUnprocessedChannels(int32_t frames) {
    const RChannelLayout& layout = setup.layout;
    for (int32_t group = 0; group < layout.outputGroups; ++group) {
        for (int32_t index = layout.processedCount; index < layout.channelCount; ++index) {
            const int32_t number = layout.order[static_cast<size_t>(index)];
            Channel& channel = channels.Get(group, number);
            float* const output = channel.output.data();
            if (layout.isMidSide && number < 2)
                RSimdWeightedSum(output, channels.Get(group, 0).dry, 0.5f, channels.Get(group, 1).dry,
                                 number == 0 ? 0.5f : -0.5f, frames);
            else
                std::copy_n(channel.dry, frames, output);
            effect.ProcessBypassed(index - layout.processedCount, output, frames);
        }
    }
}

void RProcessingEntry::DecodeOutputs(int32_t frames) {
    for (int32_t group = 0; setup.layout.isMidSide && group < setup.layout.outputGroups; ++group) {
        float* const left = channels.Get(group, 0).output.data();
        float* const right = channels.Get(group, 1).output.data();
        RSimdMix2x2(left, right, left, right, frames, 1, 1, 1, -1);
    }
}

void RProcessingEntry::SubtractDry(int32_t frames) {
    channels.ForEachOutput(
        [&](Channel& channel, size_t) { RSimdMulAdd(channel.output.data(), channel.dry, frames, -1); });
}

// Only the main group takes part, not the side-chains and the other outputs.
void RProcessingEntry::ApplyAutoGain(int32_t frames) {
    if (setup.layout.outputGroups == 0) return;
    std::array<const float*, RChannelLayout::groupStride> inputs{};
    std::array<float*, RChannelLayout::groupStride> outputs{};
    for (int32_t number = 0; number < setup.layout.channelCount; ++number) {
        Channel& channel = channels.Get(0, number);
        inputs[static_cast<size_t>(number)] = channel.dry;
        outputs[static_cast<size_t>(number)] = channel.output.data();
    }
    autoGain.Process(setup.layout.inputGroups > 0 ? inputs.data() : nullptr, outputs.data(), frames);
}

void RProcessingEntry::MixWithDry(int32_t frames) {
    if (bypass.IsDryAudible())
        channels.ForEachOutput(
            [&](Channel& channel, size_t) { bypass.Mix(channel.dry, channel.output.data(), frames); });
    bypass.Advance(frames);
}
