#pragma once

#include <cstdint>

#include "plugin/processing/RChannelLayout.h"

// Receives the sound that an editor's meters show. Except for Begin, its functions are called on the audio
// thread, and must not wait or allocate.
class RSoundListener {
public:
    // FirstBand + 2 is the third band.
    enum Source : int32_t { Input, SideChain, Output, GainReduction, FirstBand };

    // Called before the first sound, and whenever the processing has been prepared again, because the
    // channels or the sample rate may have changed. The sound waits.
    virtual void Begin(int32_t /*channelCount*/, double /*sampleRate*/) {}
    // The next samples of a channel. A muted band has silence.
    virtual void Receive(int32_t source, int32_t channel, const float* samples, int32_t frames) = 0;
    // How much the effects have reduced the channel: the strongest reduction of all bands, from 0 to 1.
    virtual void ReceiveGainReduction(int32_t /*channel*/, float /*reduction*/, int32_t /*frames*/) {}

    // For the code that processes the sound.
    void ReceiveChannels(int32_t source, int32_t channelCount, const float* const* sound, int32_t frames) {
        for (int32_t channel = 0; channel < channelCount; ++channel)
            Receive(source, channel, sound[channel], frames);
    }
    void ReceiveInputs(const RChannelLayout& layout, const float* const* inputs, int32_t frames) {
        ReceiveChannels(Input, layout.processedCount, inputs, frames);
        if (layout.inputGroups > 1)
            ReceiveChannels(SideChain, layout.processedCount, inputs + RChannelLayout::GetIndex(1, 0),
                            frames);
    }

protected:
    ~RSoundListener() = default;
};
