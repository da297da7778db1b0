#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <unordered_map>
#include <vector>

#include "gui/RToolkitEvents.h"
#include "gui/controls/RPanel.h"
#include "gui/controls/RWindow.h"
#include "plugin/effects/RPluginHost.h"
#include "values/REditorMode.h"

// Shows the parameters of an effect as controls, in the order and the groups that their descriptions give,
// and keeps both in step.
//
//     auto& panel = window.Add<BandParameters>("band");
//     window.SetClientControl(&panel);
//     panel.SetPlugin(band.host.get(), RConfiguration::GetEditorMode(REditorMode::Knobs));
//
// What the user does reaches the effect by itself. The owner's class tells the host, from OnParameterHeld
// (begin and end) and OnParameterChanged (the value):
//
//     void BandParameters::OnParameterHeld(bool isHeld) {
//         isHeld ? plugin.BeginEdit() : plugin.EndEdit();
//     }
//     void BandParameters::OnParameterChanged(const RPluginParameter& parameter) {
//         if (const RAutomationAdapter* const adapter = plugin.GetParameters().Find(parameter))
//             adapter->SendAllAutomation();
//     }
//
// and it calls UpdateParameterControl when the `changed` of an adapter says that the host or a modulator has
// set a value.
class RPluginParameters : public RPanel {
public:
    // Scrolls what has no room, unless the effect wants all of it to be seen at once.
    explicit RPluginParameters(RControl& newParent, const RString& newName = {}, bool hasFrame = true,
                               bool canScroll = false);
    // A derived class calls SetPlugin(nullptr) in its own: later, its hooks are not called any more.
    ~RPluginParameters() override;

    // Null: none. The effect must stay until the panel shows another one or has gone. It may be replaced at
    // any time, also while the user drags one of its controls. For the effect that is shown already, only a
    // new mode makes a difference.
    void SetPlugin(RPluginHost* newHost, REditorMode newMode = REditorMode::Sliders);
    RPluginHost* GetPlugin() const noexcept { return host; }

    // Shows its present value and state. A parameter that is not shown here does no harm.
    void UpdateParameterControl(const RPluginParameter& parameter);

    // What shows it: for a group the panel around its parameters, whose caption has room for more buttons;
    // for a switch in such a caption that panel, too. Null: nothing.
    RControl* FindControl(const RPluginParameter& parameter) const;

    bool areGroupsCollapsable = false;  // those of the last row; for the next SetPlugin

    // The user has changed one. For others than the owner.
    REvent<ROnPluginParameterChangeParams> onParameterChange;

    void UpdateGeometry() override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnTimer() override { ShowNews(); }

protected:
    // The user or the effect itself has changed it, and the effect knows.
    virtual void OnParameterChanged(const RPluginParameter&) {}
    // The user holds a control that he changes: true, before the first change of it; and false when he has
    // let it go. Changes by keys and by the wheel come without.
    virtual void OnParameterHeld(bool /*isHeld*/) {}

private:
    class Builder;

    // What shows one parameter.
    struct Shown {
        RControl* control = nullptr;
        RCaptionButton* captionButton = nullptr;  // a switch in the caption of the control
        bool isOn = false;                        // what that one shows and changes
    };
    using View = std::unordered_map<const RPluginParameter*, Shown>;
    enum Views : size_t { MainView, AdvancedView, ViewCount };

    void ReleasePlugin();
    void BuildControls();
    void AddAdvancedSettings(RControl& area);

    // What the effect changes by itself. The hooks come on any thread, the one of the sound included, which
    // must not wait for controls.
    void ListenToPlugin();
    void StopListening();
    void StatesChangedHook() noexcept { areStatesChanged = true; }
    void ValueChangedHook(int32_t index) noexcept;
    void ShowNews();
    void OnStatesChanged();
    void OnValueChanged(const RPluginParameter& parameter);
    static void Show(const RPluginParameter& parameter, Shown& shown);

    void OnControlChanged(RPluginParameter& parameter, const Shown& shown);
    void OnButtonClicked(const std::function<void()>& press);
    void OnAdvancedButtonClicked() { advancedSettings->ShowWindow(); }
    void BeginHold();
    void EndHold();

    RPluginHost* host = nullptr;
    REditorMode mode = REditorMode::Sliders;

    const bool isScrollable;
    RControl* contents = nullptr;  // everything that belongs to the present effect
    RWindowPointer<> advancedSettings;
    std::array<View, ViewCount> views;

    bool isHolding = false;  // the user, a control

    std::vector<std::atomic<bool>> changedValues;  // by the effect; in the order of its parameters
    std::atomic<bool> areStatesChanged = false;
};
