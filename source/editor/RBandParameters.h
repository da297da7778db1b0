#pragma once

#include <cstdint>
#include <unordered_map>

#include "gui/editors/RPluginParameters.h"

class RAutomationAdapter;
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
    void OnChanged(const ROnNotifyParams& params);

    RTalvoreAudioEffectPlugin& plugin;
    std::unordered_map<const RObject*, const RPluginParameter*> shown;  // by the adapters of the host
};
