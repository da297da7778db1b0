#pragma once

#include "adapter/RAudioEffectPluginToAudioPluginMultiBandAdapter.h"

// The product: a delay in up to six bands.
class RTalvoreAudioEffectPlugin final : public RAudioEffectPluginToAudioPluginMultiBandAdapter {
public:
    RTalvoreAudioEffectPlugin();
};
