#pragma once

#include "editor/targets/RTargetList.h"
#include "gui/forms/RParameterRows.h"
#include "modulators/RMultiParameter.h"

class RAudioEffectPluginToAudioPluginAdapter;

// Edits one of the multiparameters, counted from 0: what it is called and how it behaves, and the parameters
// that it moves.
class RMultiparameterWindow final : public RWindow {
public:
    RMultiparameterWindow(RControl* newOwner, RAudioEffectPluginToAudioPluginAdapter& editedPlugin,
                          int32_t index);

private:
    void AddButtons();
    void FillGeneral(RPanel& panel);
    void AddSwitchTime(RPanel& panel);
    void FillParameters(RPanel& panel);

    // Settings that others show, too.
    RTextSetting Link(RString RMultiParameter::*text);
    template <class T>
    RSetting Link(RLiveValue<T>& setting);
    void EditInfo();

    RAudioEffectPluginToAudioPluginAdapter& plugin;
    RMultiParameter& multiParameter;
    const RParameterRows rows;
};
