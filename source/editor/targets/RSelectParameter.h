#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "gui/forms/RRows.h"

class RAudioPlugin;

// Lets the user choose one of the plug-in's parameters from a tree of folders, which is made from their
// names. At first, `current` is selected, if there is such a parameter. Waits for the answer. If this returns
// a parameter, the owner and the plug-in still exist.
std::optional<int32_t> RSelectParameter(RControl& owner, const RAudioPlugin& plugin, int32_t current);

// Adds a button that shows the name of the current parameter, to choose another one.
RRow RAddParameterButton(RControl& parent, const RString& label, std::function<RString()> getName,
                         std::function<void()> choose);
