#pragma once

#include <functional>

#include "gui/forms/RRows.h"
#include "modulators/RParameterReference.h"

class RValue;

// Helpers for the settings of the selected target in a list. They get a function that returns the target or
// the parameter, because another target may be selected later.

// Makes `value` show and read texts in the units of the target's parameter.
void RUseUnitsOf(RValue& value, const RAudioPlugin& plugin,
                 std::function<const RParameterReference&()> getTarget);

// Links a setting that is a host parameter. The host is notified of each change.
RSetting RLinkParameter(const RControl& control, RAudioPlugin& plugin,
                        std::function<RPluginParameter&()> getParameter);
