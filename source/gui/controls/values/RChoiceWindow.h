#pragma once

#include <optional>
#include <vector>

#include "gui/controls/menus/RWindowMenu.h"

class RValue;

// A pop-up window that shows many choices of a value at once. Those whose texts begin with the same word are
// a family, and have a column of their own.
class RChoiceWindow : public RWindowMenu {
public:
    // Returns the user's choice, or nothing if the window is closed without one. If there are few choices or
    // no large families, a plain menu is shown instead.
    static std::optional<int32_t> Ask(RControl& owner, const RValue& value);

    // Returns the choices for each column, or nothing if there are no families that need columns.
    static std::vector<std::vector<int32_t>> Arrange(const std::vector<RString>& texts);

private:
    RChoiceWindow(RControl& owner, const std::vector<RString>& texts);
};
