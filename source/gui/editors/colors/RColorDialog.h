#pragma once

#include <functional>
#include <optional>

#include "gui/controls/RWindow.h"
#include "gui/editors/colors/RColorEditor.h"

// A dialog to choose a colour, with buttons for copy, paste and presets.
class RColorDialog final : public RWindow {
public:
    RColorDialog(RControl& newOwner, RColor current);

    RColorEditor& editor;
};

// Shows the dialog and waits for it. Returns the chosen colour, or nothing if the user cancels. `show` is
// called with each colour that the user tries, and with the old one after Cancel, but never after the owner
// has been deleted.
std::optional<RColor> RAskColor(RControl& owner, RColor current,
                                const std::function<void(RColor)>& show = {});
