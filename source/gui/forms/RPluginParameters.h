#pragma once

#include <functional>
#include <unordered_map>

#include "gui/RToolkitEvents.h"
#include "gui/controls/RPanel.h"
#include "gui/forms/RParameterRows.h"
#include "plugin/effects/RPluginHost.h"

// Shows the parameters of an effect as controls, ordered and grouped as their descriptions say. This class
// only does the layout: each control is a row of RParameterRows, which keeps it in step with the effect and
// the host.
//
//     auto& panel = window.Add<RPluginParameters>("band", rows);
//     panel.SetPlugin(band.host);
class RPluginParameters : public RPanel {
public:
    // `parameterRows` must outlive the panel. With `canScroll`, the panel scrolls what doesn't fit, unless
    // the effect wants all of its parameters to be visible at once.
    RPluginParameters(RControl& newParent, const RString& newName, const RParameterRows& parameterRows,
                      bool hasFrame = true, bool canScroll = false);
    ~RPluginParameters() override;

    // Shows the parameters of another effect; null shows none. The effect must exist until the panel shows
    // another one or is deleted.
    void SetPlugin(RPluginHost* newHost);
    RPluginHost* GetPlugin() const noexcept { return host; }

    // Returns the control that shows a parameter, or null. For a group, this is the panel around its
    // parameters, whose caption has room for more buttons; for a switch in the caption of a group, it is that
    // panel as well.
    RControl* FindControl(const RPluginParameter& parameter) const;

    // Lets the user collapse the last row of groups. Set this before SetPlugin.
    bool areGroupsCollapsible = false;

    // The user has changed a parameter. (Derived classes can override OnParameterChanged instead.)
    REvent<ROnPluginParameterChangeParams> onParameterChange;

protected:
    // Called after the user has changed a parameter, when the effect and the host have been notified.
    virtual void OnParameterChanged(const RPluginParameter&) {}

private:
    class Builder;

    // A timer refreshes the effect's own displays while the panel is visible.
    void UpdateGeometry() override;
    void OnTimer() override;

    void BuildControls();
    void AddAdvancedSettings(RControl& area);
    void ReleasePlugin();

    void OnControlChanged(const RPluginParameter& parameter, RControl& control);
    void Press(const std::function<void()>& press);

    const RParameterRows& rows;
    const bool isScrollable;
    RPluginHost* host = nullptr;
    RControl* contents = nullptr;  // all controls of the current effect
    std::unordered_map<const RPluginParameter*, RControl*> controls;
    RWindowPointer<> advancedSettings;
};
