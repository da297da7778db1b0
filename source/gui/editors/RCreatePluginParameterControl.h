#pragma once

#include "gui/controls/RControl.h"
#include "plugin/effects/RPluginParameter.h"
#include "values/RAudioEnums.h"

// The control of one parameter, in the parent's last grid, where it takes two cells: with its label, or alone
// when it shows the name itself. It shows the value and changes it in place; telling the effect is up to its
// owner. A switch does so with `isOn` instead, which stays as long as the control.
RControl& RCreatePluginParameterControl(RControl& parent, RPluginParameter& parameter, bool& isOn,
                                        REditorMode mode);
