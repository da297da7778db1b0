#pragma once

#include <functional>

#include "gui/forms/RRows.h"
#include "modulators/RParameterReference.h"

class RValue;

// What lists of targets set for the selected one, whichever that is by then.

// A value that the target's parameter gets is shown and typed in the units of that parameter.
void RUseUnitsOf(RValue& value, const RAudioPlugin& plugin,
                 std::function<const RParameterReference&()> getTarget);

// A setting that hosts know as a parameter: they hear of each change.
RSetting RLinkParameter(const RControl& control, RAudioPlugin& plugin,
                        std::function<RPluginParameter&()> getParameter);
