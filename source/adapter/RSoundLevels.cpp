#include "adapter/RSoundLevels.h"

#include <utility>

#include "adapter/RAudioEffectPluginToAudioPluginAdapter.h"
#include "platform/RClock.h"
#include "vector/core/RSimd.h"

void RSoundLevels::Start() {
    if (!std::exchange(isListening, true)) plugin.SetSoundListener(this);
}

void RSoundLevels::Stop() {
    if (std::exchange(isListening, false)) plugin.SetSoundListener(nullptr);
}

void RSoundLevels::ClearInPauses() {
    constexpr int32_t pauseMilliseconds = 500;  // longer than the blocks of any host that plays
    const int64_t now = RClock::GetMilliseconds();
    if (hasReceived.exchange(false)) lastReceived = now;
    if (now - lastReceived < pauseMilliseconds) return;
    for (Channels& channels : levels)
        for (RPeakLevel& level : channels)
            level.Clear();
}

void RSoundLevels::Begin(int32_t newChannelCount, double sampleRate) {
    channelCount = newChannelCount;
    for (Channels& channels : levels)
        for (RPeakLevel& level : channels)
            level.Prepare(sampleRate);
}

void RSoundLevels::Receive(int32_t source, int32_t channel, const float* samples, int32_t frames) {
    hasReceived.store(true, std::memory_order_relaxed);
    levels[static_cast<size_t>(source)][static_cast<size_t>(channel)].Add(RSimdMaxMagnitude(samples, frames),
                                                                          frames);
}

void RSoundLevels::ReceiveGainReduction(int32_t channel, float reduction, int32_t frames) {
    levels[GainReduction][static_cast<size_t>(channel)].Add(reduction, frames);
}
