#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <memory>
#include <stdexcept>
#include <vector>

#include "effect/RDelayAudioEffectPlugin.h"
#include "plugin/effects/RAudioEffectPluginHost.h"

#ifdef _WIN32
#include <windows.h>
#endif

// Returns the entry point of the delay as hosts get it: on Windows from the DLL.
inline RPluginFunction GetDelayInterface() {
#ifdef _WIN32
    static const HMODULE library = LoadLibraryW(L"Varnelle.dll");
    return reinterpret_cast<RPluginFunction>(
        reinterpret_cast<void*>(GetProcAddress(library, "RDelayAudioEffectPluginInterface")));
#else
    return &RDelayAudioEffectPluginInterface;
#endif
}

using Sound = std::vector<std::vector<float>>;  // channels of samples

// A delay with its host:
//     TestDelay delay(2);
//     delay.Set("feedback", 0.5);
//     Sound echoes = delay.Play(sound);
class TestDelay {
public:
    explicit TestDelay(int32_t channels, double sampleRate = 48000) : channelCount(channels) {
        EXPECT_EQ(RAudioEffectPluginHost::Load("Delay", GetDelayInterface(), host),
                  RAudioEffectPluginHost::Loaded);
        host->Prepare(channels, sampleRate);
    }

    RPluginParameter& Get(const char* id) const {
        RPluginParameter* const parameter = host->GetDescription().Find(RString::FromStaticText(id));
        return parameter ? *parameter : throw std::invalid_argument(id);
    }
    // Sets a parameter of any kind to a number, and tells the effect.
    void Set(const char* id, double number) {
        Get(id).value.Set(number);
        host->NotifyParameterChanged(Get(id));
    }
    void SetText(const char* id, const RString& text) {
        EXPECT_TRUE(Get(id).value.SetText(text)) << text;
        host->NotifyParameterChanged(-1);
    }

    RAudioEffectPlugin& GetEffect() const {
        return *reinterpret_cast<RAudioEffectPlugin*>(host->CallPlugin(RPluginCommand::GetEffect));
    }

    // Processes the sound in blocks of these sizes, in turn, and returns the output.
    Sound Play(const Sound& sound, const std::vector<int32_t>& blocks = {256}) {
        const auto length = static_cast<int32_t>(sound[0].size());
        Sound echoes(sound.size(), std::vector<float>(sound[0].size(), 1e9f));
        int32_t start = 0;
        for (size_t block = 0; start < length; ++block) {
            const int32_t count = std::min(blocks[block % blocks.size()], length - start);
            std::vector<const float*> inputs;
            std::vector<float*> outputs;
            for (size_t channel = 0; channel < sound.size(); ++channel) {
                inputs.push_back(sound[channel].data() + start);
                outputs.push_back(echoes[channel].data() + start);
            }
            host->Process(time, inputs.data(), outputs.data(), count);
            start += count;
        }
        return echoes;
    }

    std::unique_ptr<RAudioEffectPluginHost> host;
    int32_t channelCount;
    RHostTime time;
};

inline Sound MakeSilence(int32_t channels, int32_t length) {
    return Sound(static_cast<size_t>(channels), std::vector<float>(static_cast<size_t>(length)));
}

// Returns noise that is the same on every run and machine.
inline Sound MakeNoise(int32_t channels, int32_t length, float level = 1) {
    Sound sound = MakeSilence(channels, length);
    uint32_t state = 1;
    for (auto& channel : sound)
        for (float& sample : channel)
            sample = level * static_cast<float>(static_cast<int32_t>(state = state * 1664525 + 1013904223)) *
                     0x1p-31f;
    return sound;
}
