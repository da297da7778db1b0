#pragma once

#include <cstdint>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "gui/forms/RPluginParameters.h"
#include "presets/RPresetManager.h"

// Shows the delay parameters of one band. The buttons in its caption change all of these parameters at once:
// random, paste, presets and reset. Changes by the user are sent to the host, and the panel follows changes
// by the host and by modulators.
class RBandPanel final : public RPluginParameters {
public:
    RBandPanel(RControl& newParent, const RString& newName, RTalvoreAudioEffectPlugin& editedPlugin,
               const RParameterRows& parameterRows, int32_t newBand);

private:
    void AddCaption();
    void Copy() const;
    void Paste();
    void Reset();

    void OnParameterChanged(const RPluginParameter& parameter) override;

    RTalvoreAudioEffectPlugin& plugin;
    const int32_t band;
    RPresetManager presets;
    RRandomizer randomizer;
};
