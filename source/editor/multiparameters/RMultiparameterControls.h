#pragma once

#include "gui/controls/buttons/RButton.h"
#include "gui/controls/values/RControlValue.h"
#include "gui/forms/RRows.h"
#include "modulators/RMultiParameter.h"

// Its name, or "Multiparameter 3" as long as it has none. It counts from 0.
RString RGetMultiparameterTitle(const RMultiParameter& shown, int32_t index);
// What its user has written about it, as mark-up.
RString RGetMultiparameterInfo(const RMultiParameter& shown);

// Controls that move a multiparameter, wherever they stand: its targets follow, and the host hears of it.

// Gives the control its value, which reads as the multiparameter says.
RRow RBindMultiparameter(RControlValue& control, RMultiParameter& moved);
// For one that is a switch or a trigger.
RRow RBindMultiparameter(RButton& button, RMultiParameter& moved);
