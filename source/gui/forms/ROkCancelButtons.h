#pragma once

#include <functional>

#include "gui/controls/RWindow.h"

class RButton;

// Ok and Cancel buttons at the bottom of a window.

// For windows whose changes take effect immediately: Ok only closes the window.
RButton& RAddOk(RWindow& window);

// What Ok and Cancel do. Cancel always closes the window. Escape and the closing button only close it, so the
// user's changes stay.
struct ROkCancelActions {
    std::function<void()> accept = {};  // runs instead of closing the window when the user presses Ok
    std::function<void()> cancel = {};  // runs when the user presses Cancel
};
RButton& RAddOkAndCancel(RWindow& window, const ROkCancelActions& answers = {});  // returns the Ok button
