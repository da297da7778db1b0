#pragma once

#include "editor/targets/RTargetList.h"
#include "gui/forms/RParameterRows.h"
#include "modulators/RMultiParameter.h"

class RAudioEffectPluginToAudioPluginAdapter;

// Edits a multiparameter: its name, how it behaves, and the parameters that it moves. `index` counts from 0.
class RMultiparameterWindow final : public RWindow {
public:
    RMultiparameterWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& editedPlugin,
                          int32_t index);

private:
    void AddButtons();
    void FillGeneral(RPanel& panel);
    void AddSwitchTime(RPanel& panel);
    void FillParameters(RPanel& panel);

    // Link settings that other controls show as well, which are refreshed after each change.
    RTextSetting Link(RString RMultiParameter::*text);
    template <class T>
    RSetting Link(RAtomicValue<T>& setting);
    void EditInfo();

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    RMultiParameter& multiParameter;
    const RParameterRows rows;
};
