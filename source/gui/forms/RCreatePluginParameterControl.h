#pragma once

#include "gui/controls/RControl.h"
#include "plugin/effects/RPluginParameter.h"
#include "plugin/parameters/RAutomationAdapter.h"
#include "values/REditorMode.h"

// What stands beside the control of a parameter, unless it is what its description says.
struct RParameterLook {
    RString name = {};                         // of the control
    RString label = {};                        // already translated
    RString help = {};                         // the same
    const RAutomationAdapter* host = nullptr;  // that knows its texts
};

// The control of one parameter, in the parent's last grid, where it takes two cells: with its label, or alone
// when it shows the name itself. It changes the value in place and then posts its onChange: telling the
// effect is up to its owner, who also calls its Actualise when others have set the value. RParameterRows does
// both.
RControl& RCreatePluginParameterControl(RControl& parent, RPluginParameter& parameter, REditorMode mode,
                                        const RParameterLook& look = {});
