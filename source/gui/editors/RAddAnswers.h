#pragma once

#include <functional>

#include "gui/controls/RWindow.h"

// The buttons at the bottom of a window whose changes count at once: Ok keeps them, and Cancel, if there is
// something to take back, does that.
void RAddAnswers(RWindow& window, std::function<void()> takeBack = {});
