#pragma once

#include "gui/controls/RControl.h"
#include "plugin/effects/RPluginParameter.h"
#include "plugin/parameters/RAutomationAdapter.h"
#include "values/REditorMode.h"

// Overrides for the control of a parameter. Empty fields are taken from the parameter's description.
struct RParameterControlOptions {
    RString name = {};                            // of the control; the parameter's id if empty
    RString label = {};                           // already translated
    RString help = {};                            // already translated
    const RAutomationAdapter* adapter = nullptr;  // formats and parses values as hosts see them
};

// Creates the control of one parameter in the parent's last grid, where it takes two cells: a label and the
// control, or the control alone if it shows its name itself. The control changes the value in place and then
// posts onChange. The owner has to notify the effect, and to call the control's Actualise after the value was
// changed elsewhere. RParameterRows does both.
RControl& RCreatePluginParameterControl(RControl& parent, RPluginParameter& parameter, REditorMode mode,
                                        const RParameterControlOptions& options = {});
