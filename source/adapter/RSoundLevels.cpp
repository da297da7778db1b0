#include "adapter/RSoundLevels.h"

#include <utility>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "vector/core/RSimd.h"

void RSoundLevels::Start() {
    if (!std::exchange(isListening, true)) plugin.SetSoundListener(this);
}

void RSoundLevels::Stop() {
    if (std::exchange(isListening, false)) plugin.SetSoundListener(nullptr);
}

void RSoundLevels::Begin(int32_t newChannelCount, double sampleRate) {
    channelCount = newChannelCount;
    for (Channels& place : levels)
        for (RPeakLevel& level : place)
            level.Prepare(sampleRate);
}

void RSoundLevels::Hear(int32_t place, int32_t channel, const float* samples, int32_t frames) {
    levels[static_cast<size_t>(place)][static_cast<size_t>(channel)].Add(RSimdMaxMagnitude(samples, frames),
                                                                         frames);
}

void RSoundLevels::HearGainReduction(int32_t channel, float reduction, int32_t frames) {
    levels[GainReduction][static_cast<size_t>(channel)].Add(reduction, frames);
}
