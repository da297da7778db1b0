#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>
#include <vector>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "effect/RDelayAudioEffectPlugin.h"
#include "streams/RMemoryStream.h"

using Sound = std::vector<float>;

inline Sound MakeTone(double frequency, int32_t frames, double level = 0.25) {
    Sound tone(static_cast<size_t>(frames));
    for (size_t i = 0; i < tone.size(); ++i)
        tone[i] = static_cast<float>(
            level * std::sin(2 * std::numbers::pi * frequency / 48000 * static_cast<double>(i)));
    return tone;
}

inline Sound MakeImpulse(int32_t frames) {
    Sound sound(static_cast<size_t>(frames));
    sound[0] = 1;
    return sound;
}

inline std::string Write(const RXMLItem& document) {
    RMemoryStream stream;
    document.SaveToStream(stream);
    return *stream.GetBuffer();
}

// Plays a plug-in as a host at 48 kHz does.
template <class Plugin>
class Played {
public:
    template <class... Arguments>
    explicit Played(const Arguments&... arguments) : plugin(arguments...) {
        plugin.SetSampleRate(48000);
        plugin.SetChannelCounts(2, 2);
        plugin.InitProcessing();
    }
    Plugin* operator->() { return &plugin; }
    Plugin& operator*() { return plugin; }

    int32_t Find(const char* identifier) {
        return plugin.GetParameters().GetNames().FindExact(RString::FromCText(identifier));
    }
    void Set(const char* identifier, const char* text) {
        const int32_t index = Find(identifier);
        plugin.SetParameter(index, plugin.ParseParameterValueName(index, RString::FromCText(text)));
    }
    RString Get(const char* identifier) { return plugin.GetParameterValueName(Find(identifier)); }

    // Feeds the same sound to both channels, and returns the left output.
    Sound Play(const Sound& input, int32_t blockLength = 256) {
        Sound left(input.size()), right(input.size());
        for (size_t start = 0; start < input.size(); start += static_cast<size_t>(blockLength))
            PlayBlock(&input[start], &left[start], &right[start],
                      std::min(blockLength, static_cast<int32_t>(input.size() - start)));
        return left;
    }
    void PlayBlock(const float* input, float* left, float* right, int32_t frames) {
        const float* inputs[RChannelLayout::maximalChannelCount] = {input, input};
        float* outputs[RChannelLayout::maximalChannelCount] = {left, right};
        plugin.ProcessHostBuffers(inputs, outputs, frames, true);
    }

private:
    Plugin plugin;
};

using PlayedPlugin = Played<RTalvoreAudioEffectPlugin>;  // the product

// The product's delay without bands, as a plug-in of its own.
struct PlayedEcho : Played<RAudioEffectPluginToAudioPluginAdapter> {
    PlayedEcho() : Played(RString("Echo"), &RDelayAudioEffectPluginInterface) {}
};

inline float GetPeak(const Sound& sound, size_t from = 0) {
    float peak = 0;
    for (size_t i = from; i < sound.size(); ++i)
        peak = std::max(peak, std::abs(sound[i]));
    return peak;
}

// Returns the largest second difference of the sound. It is large for a click, but not for a fade.
inline float GetSharpestCorner(const Sound& sound) {
    float sharpest = 0;
    for (size_t i = 2; i < sound.size(); ++i)
        sharpest = std::max(sharpest, std::abs(sound[i] - 2 * sound[i - 1] + sound[i - 2]));
    return sharpest;
}
