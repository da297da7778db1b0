#pragma once

#include <cstdint>

#include "plugin/processing/RChannelLayout.h"

// Hears what the meters of an editor show, on the audio thread: it neither waits nor allocates.
class RSoundListener {
public:
    // FirstBand + 2 is the third band.
    enum Place : int32_t { Input, SideChain, Output, GainReduction, FirstBand };

    // Before the first sound, and whenever there are other channels or another rate. The sound waits.
    virtual void Begin(int32_t /*channelCount*/, double /*sampleRate*/) {}
    // The next samples of a channel. Those of a muted band are 0.
    virtual void Hear(int32_t place, int32_t channel, const float* samples, int32_t frames) = 0;
    // By which the effects have made a channel softer: the strongest of all bands, from 0 to 1.
    virtual void HearGainReduction(int32_t /*channel*/, float /*reduction*/, int32_t /*frames*/) {}

    // For those who play.
    void HearChannels(int32_t place, int32_t channelCount, const float* const* sound, int32_t frames) {
        for (int32_t channel = 0; channel < channelCount; ++channel)
            Hear(place, channel, sound[channel], frames);
    }
    void HearInputs(const RChannelLayout& layout, const float* const* inputs, int32_t frames) {
        HearChannels(Input, layout.processedCount, inputs, frames);
        if (layout.inputGroups > 1)
            HearChannels(SideChain, layout.processedCount, inputs + RChannelLayout::GetIndex(1, 0), frames);
    }

protected:
    ~RSoundListener() = default;
};
