#include "adapter/RTalvoreAudioEffectPlugin.h"

#include "effect/RDelayAudioEffectPlugin.h"
#include "module/RReadOnce.h"
#include "plugin/RCreateAudioPlugin.h"

RTalvoreAudioEffectPlugin::RTalvoreAudioEffectPlugin()
    : RAudioEffectPluginToAudioPluginMultiBandAdapter("Varnelle", &RDelayAudioEffectPluginInterface) {}

std::unique_ptr<RAudioPlugin> RCreateAudioPlugin() {
    const RReadOnce preferences;
    return std::make_unique<RTalvoreAudioEffectPlugin>();
}
