#pragma once

#include "gui/forms/RRows.h"
#include "plugin/RAudioPlugin.h"
#include "plugin/effects/RPluginParameter.h"
#include "values/REditorMode.h"

// Adds rows that edit parameters of the plug-in, with sliders, knobs or buttons, whichever the user prefers.
// Make it a member of the window:
//
//     RParameterRows rows{*this, plugin};
//
//     rows.Add(panel, settings[RLFOSettings::RandomizerSpeed]);  // with the texts of its description
//     rows.Add(panel, "Speed", "Speed", settings[RLFOSettings::RandomizerSpeed],
//              "<name>Speed</name> defines speed of the random changes.");
//
// There is a control for each type of parameter: numbers, choices, switches and texts. When the user changes
// a parameter, everything that depends on it is updated, and the host is notified; a drag counts as one edit.
// When the host or a modulator changes any parameter, the window is refreshed.
class RParameterRows {
public:
    RParameterRows(RWindow& window, RAudioPlugin& editedPlugin);

    RRow Add(RControl& parent, RPluginParameter& parameter) const;
    // With a name, label or help that replaces the one in the parameter's description.
    RRow Add(RControl& parent, const RString& name, const RString& label, RPluginParameter& parameter,
             const RString& help = {}) const;
    // Adds a control of the same kind for a number that is not a host parameter.
    RRow Add(RControl& parent, const RString& name, const RString& label,
             const std::shared_ptr<RValue>& value, const RSetting& setting = {}) const;

    // Connects a control that you have created yourself and that edits the parameter in place, so that its
    // changes reach the effect and the host.
    RRow Bind(RControl& control, RPluginParameter& parameter) const;

    // Begins a grid with `columns` parameters side by side, or only one if the user prefers sliders, which
    // need more width.
    void BeginGrid(RControl& parent, int32_t columns) const;

    RAudioPlugin& plugin;
    REditorMode mode;  // of the rows added from now on

private:
    RRow Add(RControl& parent, RPluginParameter& parameter, const RString& name, const RString& label,
             const RString& help) const;
};
