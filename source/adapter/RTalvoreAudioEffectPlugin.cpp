#include "adapter/RTalvoreAudioEffectPlugin.h"

#include "effect/RDelayAudioEffectPlugin.h"
#include "plugin/RCreateAudioPlugin.h"

RTalvoreAudioEffectPlugin::RTalvoreAudioEffectPlugin()
    : RAudioEffectPluginToAudioPluginMultiBandAdapter("Varnelle", &RDelayAudioEffectPluginInterface) {}

std::unique_ptr<RAudioPlugin> RCreateAudioPlugin() {
    return std::make_unique<RTalvoreAudioEffectPlugin>();
}
