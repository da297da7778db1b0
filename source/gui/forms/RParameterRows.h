#pragma once

#include "gui/forms/RRows.h"
#include "plugin/RAudioPlugin.h"
#include "plugin/effects/RPluginParameter.h"
#include "values/REditorMode.h"

// Rows that edit parameters of the plug-in, with sliders, knobs or buttons as the user likes it. A member of
// the window:
//
//     RParameterRows rows{*this, plugin};
//
//     rows.Add(panel, settings[RLFOSettings::RandomizerSpeed]);  // as it is described
//     rows.Add(panel, "Speed", "Speed", settings[RLFOSettings::RandomizerSpeed],
//              "<name>Speed</name> defines speed of the random changes.");
//
// All kinds of parameters have their control: numbers, choices, switches, texts. What hangs on a parameter
// follows it, and the host hears what the user does, a drag as one change. When the host or a modulator sets
// any parameter, the window is refreshed.
class RParameterRows {
public:
    RParameterRows(RWindow& window, RAudioPlugin& editedPlugin);

    RRow Add(RControl& parent, RPluginParameter& parameter) const;
    // With another name, label or help than it is described with.
    RRow Add(RControl& parent, const RString& name, const RString& label, RPluginParameter& parameter,
             const RString& help = {}) const;
    // The same look for a number that is no parameter of the host.
    RRow Add(RControl& parent, const RString& name, const RString& label,
             const std::shared_ptr<RValue>& value, const RSetting& setting = {}) const;

    // For a control of one's own, which edits the parameter in place: then the others hear of it.
    RRow Bind(RControl& control, RPluginParameter& parameter) const;

    // So many rows beside each other. Sliders want the whole width, unless it is said otherwise.
    void BeginGrid(RControl& parent, int32_t rowsBeside, int32_t slidersBeside = 1) const;

    RAudioPlugin& plugin;
    REditorMode mode;  // of the rows to come

private:
    RRow Add(RControl& parent, RPluginParameter& parameter, const RString& name, const RString& label,
             const RString& help) const;
};
