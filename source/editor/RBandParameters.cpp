#include "editor/RBandParameters.h"

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "module/RConfiguration.h"

RBandParameters::RBandParameters(RControl& newParent, const RString& newName,
                                 RTalvoreAudioEffectPlugin& editedPlugin, int32_t band)
    : RPluginParameters(newParent, newName, false), plugin(editedPlugin) {
    RAudioEffectPluginHost& effect = *plugin.GetBands()[band].host;
    for (const RPluginParameter* const parameter : effect.GetDescription().parameters) {
        RAutomationAdapter* const adapter = plugin.GetParameters().Find(*parameter);
        if (!adapter) continue;  // hosts don't know this one
        adapter->changed.Connect(
            this, [parameter](RBandParameters& panel) { panel.UpdateParameterControl(*parameter); });
    }
    SetPlugin(&effect, RConfiguration::GetEditorMode(REditorMode::Knobs));
}

RBandParameters::~RBandParameters() {
    SetPlugin(nullptr);
}

void RBandParameters::OnParameterChanged(const RPluginParameter& parameter) {
    if (const RAutomationAdapter* const adapter = plugin.GetParameters().Find(parameter))
        adapter->SendAllAutomation();
}

void RBandParameters::OnParameterHeld(bool isHeld) {
    if (isHeld)
        plugin.BeginEdit();
    else
        plugin.EndEdit();
}
