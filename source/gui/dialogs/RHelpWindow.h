#pragma once

#include "gui/controls/RWindow.h"

// Shows what a control is for and how to use it. F1 calls this for the control under the pointer, and the
// button "?" for the control whose caption it is in:
//
//     RControl::showHelp = &RShowHelp;  // once, before the first window
//
// Returns when the user has closed the window. The texts are those of RControl::SetHelp and GetUsage. If
// there are none, no window opens, unless the user has asked by a click.
void RShowHelp(RControl& control, RControl::HelpRequest request = RControl::HelpRequest::Click);

// A text with mark-up, which scrolls when it is too long for the screen.
class RHelpWindow final : public RWindow {
public:
    // If there is a page for the web browser, a button for it closes the window with RModalValue::Yes.
    RHelpWindow(RControl& newOwner, const RString& markup, bool hasPage);
};
