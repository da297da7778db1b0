#pragma once

#include "gui/controls/buttons/RButton.h"
#include "gui/controls/values/RControlValue.h"
#include "modulators/RMultiParameter.h"

// Returns the name of a multiparameter, or "Multiparameter 3" if it has none. `index` counts from 0.
RString RGetMultiparameterTitle(const RMultiParameter& multiParameter, int32_t index);

// Connect a control to a multiparameter. When the user moves the control, the targets follow and the host is
// notified.

// Also gives the control a new RValue, whose texts come from the multiparameter.
void RBindMultiparameter(RControlValue& control, RMultiParameter& multiParameter);
// For a multiparameter that is a switch or a trigger.
void RBindMultiparameter(RButton& button, RMultiParameter& multiParameter);
