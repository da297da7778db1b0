#pragma once

#include <optional>
#include <vector>

#include "gui/controls/menus/RWindowMenu.h"

class RValue;

// Many choices of a value at once, under the pointer: those whose texts begin with the same word stand in a
// column of their own.
class RChoiceWindow : public RWindowMenu {
public:
    // Few choices, or such without families, come as a plain menu. Nothing when the user goes away without
    // choosing.
    static std::optional<int32_t> Ask(RControl& owner, const RValue& value);

    // Empty: there are no families that are worth columns.
    static std::vector<std::vector<int32_t>> Arrange(const std::vector<RString>& texts);

private:
    RChoiceWindow(RControl& owner, const std::vector<RString>& texts);
};
