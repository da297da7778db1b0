#pragma once

#include <functional>

#include "gui/controls/RWindow.h"

class RButton;

// The buttons at the bottom of a window that changes something.

// Changes count at once, and Ok only closes it.
RButton& RAddOk(RWindow& window);

// Cancel closes it in any case.
struct RAnswers {
    std::function<void()> accept = {};  // in place of closing with Ok: there may be something to ask or to do
    std::function<void()> takeBack = {};  // with Cancel
};
RButton& RAddOkAndCancel(RWindow& window, const RAnswers& answers = {});  // gives Ok
