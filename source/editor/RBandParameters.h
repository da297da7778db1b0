#pragma once

#include <cstdint>

#include "gui/editors/RPluginParameters.h"

class RTalvoreAudioEffectPlugin;

// The parameters of the delay in one band: what the user changes is told to the host, and what the host or a
// modulator changes is shown.
class RBandParameters final : public RPluginParameters {
public:
    RBandParameters(RControl& newParent, const RString& newName, RTalvoreAudioEffectPlugin& editedPlugin,
                    int32_t band);
    ~RBandParameters() override;

private:
    void OnParameterChanged(const RPluginParameter& parameter) override;
    void OnParameterHeld(bool isHeld) override;

    RTalvoreAudioEffectPlugin& plugin;
};
