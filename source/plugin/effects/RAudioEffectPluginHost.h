#pragma once

#include <memory>

#include "plugin/effects/RAudioEffectPlugin.h"
#include "plugin/effects/RPluginHost.h"
#include "plugin/midi/RHostTime.h"

// The host side of one audio effect:
//
//     std::unique_ptr<RAudioEffectPluginHost> host;
//     if (RAudioEffectPluginHost::Load("Delay", &RDelayAudioEffectPluginInterface, host)) ...  // it failed
//     host->Prepare(2, 48000);
//     host->Process(time, inputs, outputs, 256);
class RAudioEffectPluginHost final : public RPluginHost {
public:
    enum LoadResult : int32_t { Loaded = 0, NoFunction = 4, NotConnected = 5, NoDescription = 6 };
    static LoadResult Load(const RString& name, RPluginFunction function,
                           std::unique_ptr<RAudioEffectPluginHost>& host);
    // Like Load, but returns the host, or throws.
    static std::unique_ptr<RAudioEffectPluginHost> Make(const RString& name, RPluginFunction function);

    RAudioEffectPlugin& GetEffect();  // for direct calls, without commands
    void Prepare(int32_t channels, double sampleRate);
    // The outputs must not be the same buffers as the inputs.
    void Process(const RHostTime& time, const float* const* inputs, float* const* outputs, int32_t count);
    bool IsSilent() { return CallPlugin(RPluginCommand::IsSilent); }
    int32_t GetEffectTailSize() { return static_cast<int32_t>(CallPlugin(RPluginCommand::GetTailSize)); }
    void RefreshDisplays() { CallPlugin(RPluginCommand::RefreshDisplays); }

private:
    using RPluginHost::RPluginHost;
};
