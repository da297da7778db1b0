#include "dsp/RDetectorEqualizer.h"

#include <algorithm>
#include <cmath>

#include "foundation/RSynchronizerLock.h"
#include "vector/core/Vectors.h"

void RDetectorEqualizer::SetSampleRate(double sampleRate) {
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
    lowPassActive = settings.enabled && std::abs(settings.maxFrequency - 20000) > 1;
    highPassActive = settings.enabled && std::abs(settings.minFrequency - 20) > 1;
    lowPass.Design(RFilterType::LowPass, 0, settings.maxFrequency, sampleRate, settings.maxQ);
    highPass.Design(RFilterType::HighPass, 0, settings.minFrequency, sampleRate, settings.minQ);
}

bool RDetectorEqualizer::IsFilteringActive() const noexcept {
    return settings.psychoAcousticPrefiltering || settings.threePhaseFiltering || lowPassActive ||
           highPassActive || settings.equalizerEnabled;
}

void RDetectorEqualizer::Run(Channel& channel, const float* in, float* out, int32_t count) const {
    if (in != out) RVecCopyFloat(in, out, count);
    if (settings.psychoAcousticPrefiltering) prefilter.Process(channel.prefilter, out, out, count);
    if (lowPassActive) channel.lowPass.FilterBlock(lowPass, out, out, count);
    if (highPassActive) channel.highPass.FilterBlock(highPass, out, out, count);
    if (settings.equalizerEnabled) equalizer.ProcessChannel(channel.equalizer, out, out, count);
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
