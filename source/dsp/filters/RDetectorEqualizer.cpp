#include "dsp/filters/RDetectorEqualizer.h"

#include <algorithm>
#include <cmath>

#include "foundation/RSynchronizerLock.h"
#include "vector/core/Vectors.h"

void RDetectorSideChainSettings::Store(const RStoreContext& context) {
    context.Store("EnabledSideChain", enabled);
    context.Store("SideChainMinF", minFrequency);
    context.Store("SideChainMaxF", maxFrequency);
    context.Store("SideChainResonance", minQ);
    context.Store("SideChainMaxQ", maxQ);
    context.Store("DynamicsPsychoAcousticPrefiltering", psychoAcousticPrefiltering);
    context.Store("ThreePhaseFiltering", threePhaseFiltering);
    context.Store("SideChainEqEnabled", equalizerEnabled);
}

void RDetectorEqualizer::Prepare(double sampleRate) {
    const RSynchronizerLock guard(equalizer.lock);
    SetCutFilters(sampleRate);
    prefilter = RDesignSideChainPrefilter(sampleRate);
    allPasses = RDesignAllpassBank(sampleRate);

    equalizer.sampleRate = sampleRate;
    equalizer.gainScale = 1;
    equalizer.automation.TakeAsSent();
    equalizer.UpdateFilters();
}

void RDetectorEqualizer::SetCutFilters(double sampleRate) {
    const RSynchronizerLock guard(equalizer.lock);
    lowPass.stageCount = settings.enabled && std::abs(settings.maxFrequency - 20000) > 1;
    highPass.stageCount = settings.enabled && std::abs(settings.minFrequency - 20) > 1;
    lowPass.stages[0].Design(RFilterType::LowPass, 0, settings.maxFrequency, sampleRate, settings.maxQ);
    highPass.stages[0].Design(RFilterType::HighPass, 0, settings.minFrequency, sampleRate, settings.minQ);
}

bool RDetectorEqualizer::IsFilteringActive() const noexcept {
    return settings.psychoAcousticPrefiltering || settings.threePhaseFiltering || lowPass.stageCount > 0 ||
           highPass.stageCount > 0 || settings.equalizerEnabled;
}

void RDetectorEqualizer::Process(Channel& channel, const float* in, float* out, int32_t count) const {
    if (in != out) RVecCopyFloat(in, out, count);
    if (settings.psychoAcousticPrefiltering) prefilter.Process(channel.prefilter, out, out, count);
    lowPass.Process(channel.lowPass, out, out, count);
    highPass.Process(channel.highPass, out, out, count);
    if (settings.equalizerEnabled) equalizer.Process(channel.equalizer, out, out, count);
    if (settings.threePhaseFiltering) TakeMagnitude(channel, out, count);
}

// Two copies of the sound a quarter turn apart are like sine and cosine: one of them is always near the peak.
void RDetectorEqualizer::TakeMagnitude(Channel& channel, float* samples, int32_t count) const {
    std::array<float, 256> turned;
    for (int32_t length; count > 0; samples += length, count -= length) {
        length = std::min(count, static_cast<int32_t>(turned.size()));
        allPasses[1].Process(channel.allPasses[1], samples, turned.data(), length);
        allPasses[0].Process(channel.allPasses[0], samples, samples, length);
        for (int32_t i = 0; i < length; ++i)
            samples[i] = 0.5f * std::max(std::abs(samples[i]), std::abs(turned[static_cast<size_t>(i)]));
    }
}
