#pragma once

#include <optional>
#include <vector>

#include "gui/controls/RWindow.h"

class RValue;

// All choices of a value at once, under the pointer. Many of them stand in columns: those whose texts begin
// with the same word in one of their own.
class RChoiceWindow : public RWindow {
public:
    // Nothing when the user goes away without choosing.
    static std::optional<int32_t> Ask(RControl& owner, const RValue& value);

    static std::vector<std::vector<int32_t>> Arrange(const std::vector<RString>& texts);

private:
    RChoiceWindow(RControl& owner, const std::vector<RString>& texts);
};
