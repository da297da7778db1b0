#pragma once

#include <cstdint>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "gui/forms/RPluginParameters.h"
#include "presets/RPresetManager.h"

// The delay of one band: its parameters, and in the title what one does with all of them. The host is told
// what the user changes, and the panel shows what the host or a modulator changes.
class RBandPanel final : public RPluginParameters {
public:
    RBandPanel(RControl& newParent, const RString& newName, RTalvoreAudioEffectPlugin& editedPlugin,
               const RParameterRows& parameterRows, int32_t itsBand);

private:
    void AddCaption();
    void Copy() const;
    void Paste();
    void Reset();

    void OnParameterChanged(const RPluginParameter& parameter) override;

    RTalvoreAudioEffectPlugin& plugin;
    const int32_t band;
    RPresetManager presets;
    RChance chance;
};
