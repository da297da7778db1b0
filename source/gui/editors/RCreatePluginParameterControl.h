#pragma once

#include "gui/controls/RControl.h"
#include "plugin/effects/RPluginParameter.h"
#include "values/REditorMode.h"

// The control of one parameter, in the parent's last grid, where it takes two cells: with its label, or alone
// when it shows the name itself. It changes the value in place and then posts its onChange: telling the
// effect is up to its owner, who also calls its Actualise when others have set the value.
RControl& RCreatePluginParameterControl(RControl& parent, RPluginParameter& parameter, REditorMode mode);
