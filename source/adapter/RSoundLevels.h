#pragma once

#include <array>
#include <atomic>
#include <span>

#include "adapter/RBands.h"
#include "adapter/RSoundListener.h"
#include "plugin/processing/RChannelLayout.h"
#include "values/RPeakLevel.h"

class RAudioEffectPluginToAudioPluginAdapter;

// Measures the levels of a plug-in's sound for the meters of an editor, from Start to Stop:
//
//     RSoundLevels levels(plugin);
//     levels.Start();
//     levels.Get(RSoundListener::Output)[0].Get();  // of the left channel, on any thread
class RSoundLevels final : public RSoundListener {
public:
    explicit RSoundLevels(RAudioEffectPluginToAudioPluginAdapter& measuredPlugin) : plugin(measuredPlugin) {}
    ~RSoundLevels() { Stop(); }

    void Start();
    void Stop();
    // Call regularly on the GUI thread. Clears the levels when no more sound comes, because the plug-in is
    // bypassed or the host has stopped it.
    void ClearInPauses();

    using Channels = std::array<RPeakLevel, RChannelLayout::groupStride>;
    std::span<RPeakLevel> Get(int32_t source) { return levels.at(static_cast<size_t>(source)); }
    int32_t GetChannelCount() const noexcept { return channelCount; }

private:
    void Begin(int32_t newChannelCount, double sampleRate) override;
    void Receive(int32_t source, int32_t channel, const float* samples, int32_t frames) override;
    void ReceiveGainReduction(int32_t channel, float reduction, int32_t frames) override;

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    std::array<Channels, FirstBand + RBands::maximalCount> levels;
    std::atomic<int32_t> channelCount = 2;
    bool isListening = false;
    std::atomic<bool> hasReceived = false;  // since the last ClearInPauses
    int64_t lastReceived = 0;               // in milliseconds
};
