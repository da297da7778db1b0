#pragma once

#include <functional>
#include <optional>

#include "gui/controls/RWindow.h"
#include "gui/editors/colors/RColorEditor.h"

// Lets the user choose a colour, which he can also copy, paste and take from presets.
class RColorDialog final : public RWindow {
public:
    RColorDialog(RControl& newOwner, RColor present);

    RColorEditor& editor;
};

// Nothing unless the user says OK. Meanwhile `show` gets each colour that he tries, and the old one when he
// cancels. It is not called any more once the owner has gone.
std::optional<RColor> RAskColor(RControl& owner, RColor present,
                                const std::function<void(RColor)>& show = {});
