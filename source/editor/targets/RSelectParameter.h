#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "gui/forms/RRows.h"

class RAudioPlugin;

// Lets the user choose one of the plug-in's parameters from the folders that their names make. It opens at
// the present one, if there is any. It waits for the answer: after one, the owner and the plug-in still live.
std::optional<int32_t> RSelectParameter(RControl& owner, const RAudioPlugin& plugin, int32_t present);

// A button that shows the present one, to choose another.
RRow RAddParameterButton(RControl& parent, const RString& label, std::function<RString()> getName,
                         std::function<void()> choose);
