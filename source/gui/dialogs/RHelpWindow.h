#pragma once

#include "gui/controls/RWindow.h"

// Tells what a control is for, and how one uses it. F1 does that for what is under the pointer, and the
// button "?" for what has it in its caption:
//
//     RControl::showHelp = &RShowHelp;  // once, before the first window
//
// It waits until the user has read it. Texts are those of RControl::SetHelp and GetUsage. A control that has
// nothing to say has no window either, unless the user asks by a click.
void RShowHelp(RControl& about, RControl::HelpRequest request = RControl::HelpRequest::Click);

// A text with mark-up, which scrolls when it is too long for the screen.
class RHelpWindow final : public RWindow {
public:
    // With a page for the web browser there is a button for that, which closes the window with Yes.
    RHelpWindow(RControl& newOwner, const RString& markup, bool hasPage);
};
