#include "adapter/RTalvoreAudioEffectPlugin.h"

#include "effect/RDelayAudioEffectPlugin.h"
#include "module/RPreferencesCache.h"
#include "plugin/RCreateAudioPlugin.h"

RTalvoreAudioEffectPlugin::RTalvoreAudioEffectPlugin()
    : RAudioEffectPluginToAudioPluginMultiBandAdapter("Varnelle", &RDelayAudioEffectPluginInterface) {}

std::unique_ptr<RAudioPlugin> RCreateAudioPlugin() {
    const RPreferencesCache preferences;
    return std::make_unique<RTalvoreAudioEffectPlugin>();
}
