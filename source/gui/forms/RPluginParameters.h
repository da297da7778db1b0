#pragma once

#include <functional>
#include <unordered_map>

#include "gui/RToolkitEvents.h"
#include "gui/controls/RPanel.h"
#include "gui/forms/RParameterRows.h"
#include "plugin/effects/RPluginHost.h"

// Shows the parameters of an effect as controls, in the order and the groups that their descriptions give. It
// only lays them out: each is a row of RParameterRows, which keep them in step with the effect and the host.
//
//     auto& panel = window.Add<RPluginParameters>("band", rows);
//     panel.SetPlugin(band.host);
class RPluginParameters : public RPanel {
public:
    // The rows stay as long as the panel. It scrolls what has no room, unless the effect wants all of it to
    // be seen at once.
    RPluginParameters(RControl& newParent, const RString& newName, const RParameterRows& parameterRows,
                      bool hasFrame = true, bool canScroll = false);
    ~RPluginParameters() override;

    // Null: none. The effect must stay until the panel shows another one or has gone.
    void SetPlugin(RPluginHost* newHost);
    RPluginHost* GetPlugin() const noexcept { return host; }

    // What shows it: for a group the panel around its parameters, whose caption has room for more buttons;
    // for a switch in such a caption that panel, too. Null: nothing.
    RControl* FindControl(const RPluginParameter& parameter) const;

    bool areGroupsCollapsable = false;  // those of the last row; for the next SetPlugin

    // The user has changed one. For others than the owner.
    REvent<ROnPluginParameterChangeParams> onParameterChange;

protected:
    // The user has changed it, and the effect and the host know.
    virtual void OnParameterChanged(const RPluginParameter&) {}

private:
    class Builder;

    // What the effect itself has to show goes on while somebody can see it.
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
    RControl* contents = nullptr;  // everything that belongs to the present effect
    std::unordered_map<const RPluginParameter*, RControl*> controls;
    RWindowPointer<> advancedSettings;
};
