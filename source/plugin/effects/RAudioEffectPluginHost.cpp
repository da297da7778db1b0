#include "plugin/effects/RAudioEffectPluginHost.h"

#include <utility>

#include "foundation/RThrow.h"

RAudioEffectPluginHost::LoadResult RAudioEffectPluginHost::Load(
    const RString& name, RPluginFunction function, std::unique_ptr<RAudioEffectPluginHost>& host) {
    if (!function) return NoFunction;
    std::unique_ptr<RAudioEffectPluginHost> newHost(new RAudioEffectPluginHost(name, function));
    if (!newHost->Connect()) return NotConnected;
    if (!newHost->FindDescription()) return NoDescription;
    newHost->CallPlugin(RPluginCommand::HostCommand3);
    host = std::move(newHost);
    return Loaded;
}

std::unique_ptr<RAudioEffectPluginHost> RAudioEffectPluginHost::Make(const RString& name,
                                                                     RPluginFunction function) {
    std::unique_ptr<RAudioEffectPluginHost> host;
    if (Load(name, function, host) != Loaded) RThrow("Error creating plugin.");
    return host;
}

RAudioEffectPlugin& RAudioEffectPluginHost::GetEffect() {
    return *reinterpret_cast<RAudioEffectPlugin*>(CallPlugin(RPluginCommand::GetEffect));
}

void RAudioEffectPluginHost::Prepare(int32_t channels, double sampleRate) {
    CallPlugin(RPluginCommand::Prepare, {channels, &sampleRate});
}

void RAudioEffectPluginHost::Process(const RHostTime& time, const float* const* inputs, float* const* outputs,
                                     int32_t count) {
    CallPlugin(RPluginCommand::Process, {const_cast<RHostTime*>(&time), const_cast<float**>(inputs),
                                         const_cast<float**>(outputs), count});
}
