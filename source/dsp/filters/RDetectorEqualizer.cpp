#include "dsp/filters/RDetectorEqualizer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "foundation/threads/RSynchronizerLock.h"
#include "vector/core/Vectors.h"

RBiquadCascade<4> RDesignWeighting(double sampleRate) {
    static constexpr RAudioFilters::FilterSettings table[] = {
        {RFilterType::HighPass, 93.99895, 0.273167, 0},
        {RFilterType::LowShelf, 22.27199, 0.457839, -17.494531},
        {RFilterType::Peak, 1371.2859, 2.248291, -3},
        {RFilterType::HighShelf, 6396.5235, 0.41, 13.152},
    };
    RBiquadCascade<4> cascade;
    for (size_t i = 0; i < cascade.stages.size(); ++i) {
        // Above half the sample rate there is nothing to filter.
        if (table[i].frequency <= sampleRate / 2) cascade.stages[i].Design(table[i], sampleRate);
    }
    return cascade;
}

std::array<RBiquadCascade<4>, 2> RDesignAllpassBank(double sampleRate) {
    struct Stage {
        double frequency;
        double q;
    };
    static constexpr Stage table[2][4] = {
        {{11629.519168, 0.089854}, {13678.52373, 0.282245}, {10391.091572, 0.365443}, {72.411621, 0.289566}},
        {{14284.124297, 0.186869},
         {16529.744963, 0.106929},
         {15265.468762, 0.432385},
         {222.787805, 0.342432}},
    };
    // The frequencies in the table are for this sample rate. For other rates, they are converted so that the
    // analog prototypes stay the same. Otherwise the phase difference of the chains would change.
    constexpr double tableRate = 44100;
    constexpr double pi = std::numbers::pi;
    std::array<RBiquadCascade<4>, 2> bank;
    for (size_t chain = 0; chain < bank.size(); ++chain) {
        for (size_t i = 0; i < 4; ++i) {
            const auto& [tableFrequency, q] = table[chain][i];
            const double analog = std::tan(pi * tableFrequency / tableRate) * tableRate / sampleRate;
            bank[chain].stages[i].Design(
                {.type = RFilterType::AllPass, .frequency = std::atan(analog) / pi * sampleRate, .q = q},
                sampleRate);
        }
    }
    return bank;
}

void RDetectorSideChainSettings::Store(const RStoreContext& context) {
    context.Store("EnabledSideChain", cutsEnabled);
    context.Store("SideChainMinF", minFrequency);
    context.Store("SideChainMaxF", maxFrequency);
    context.Store("SideChainResonance", minQ);
    context.Store("SideChainMaxQ", maxQ);
    context.Store("DynamicsPsychoAcousticPrefiltering", weightingEnabled);
    context.Store("ThreePhaseFiltering", magnitudeEnabled);
    context.Store("SideChainEqEnabled", equalizerEnabled);
}

void RDetectorEqualizer::Prepare(double sampleRate) {
    const RSynchronizerLock guard(equalizer.lock);
    SetCutFilters(sampleRate);
    weighting = RDesignWeighting(sampleRate);
    allPasses = RDesignAllpassBank(sampleRate);

    equalizer.sampleRate = sampleRate;
    equalizer.gainScale = 1;
    equalizer.automation.MarkAsSent();
    equalizer.UpdateFilters();
}

void RDetectorEqualizer::SetCutFilters(double sampleRate) {
    const RSynchronizerLock guard(equalizer.lock);
    lowPass.stageCount = settings.cutsEnabled && std::abs(settings.maxFrequency - 20000) > 1;
    highPass.stageCount = settings.cutsEnabled && std::abs(settings.minFrequency - 20) > 1;
    lowPass.stages[0].Design(
        {.type = RFilterType::LowPass, .frequency = settings.maxFrequency, .q = settings.maxQ}, sampleRate);
    highPass.stages[0].Design(
        {.type = RFilterType::HighPass, .frequency = settings.minFrequency, .q = settings.minQ}, sampleRate);
}

bool RDetectorEqualizer::IsFilteringActive() const noexcept {
    return settings.weightingEnabled || settings.magnitudeEnabled || lowPass.stageCount > 0 ||
           highPass.stageCount > 0 || settings.equalizerEnabled;
}

void RDetectorEqualizer::Process(Channel& channel, const float* in, float* out, int32_t count) const {
    if (in != out) RVecCopyFloat(in, out, count);
    if (settings.weightingEnabled) weighting.Process(channel.weighting, out, out, count);
    lowPass.Process(channel.lowPass, out, out, count);
    highPass.Process(channel.highPass, out, out, count);
    if (settings.equalizerEnabled) equalizer.Process(channel.equalizer, out, out, count);
    if (settings.magnitudeEnabled) TakeMagnitude(channel, out, count);
}

void RDetectorEqualizer::TakeMagnitude(Channel& channel, float* samples, int32_t count) const {
    std::array<float, 256> shifted;
    for (int32_t length; count > 0; samples += length, count -= length) {
        length = std::min(count, static_cast<int32_t>(shifted.size()));
        allPasses[1].Process(channel.allPasses[1], samples, shifted.data(), length);
        allPasses[0].Process(channel.allPasses[0], samples, samples, length);
        for (int32_t i = 0; i < length; ++i)
            samples[i] = 0.5f * std::max(std::abs(samples[i]), std::abs(shifted[static_cast<size_t>(i)]));
    }
}
