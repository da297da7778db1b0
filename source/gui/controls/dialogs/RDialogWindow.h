#pragma once

#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/system/RWindows.h"

// A dialog with a row of buttons that close it. Derived classes add the contents above.
class RDialogWindow : public RWindow {
public:
    // Without a title, it has no caption, and can be dragged by any part that doesn't use the mouse itself.
    RDialogWindow(RControl& newOwner, const RString& newName, const RString& title);

    RSize GetMinimalContentSize() override;  // at least a quarter of the screen's width

protected:
    RButton& AddButton(const RString& buttonName, RStdButton kind);

private:
    RLayout& buttons;
};

// Replaces the busy cursor by the usual one while it exists, because the user is asked something.
class [[nodiscard]] RBusyCursorPause {
public:
    RBusyCursorPause() : busyCursor(RWindows::Get().GetOverrideCursor()) {
        RWindows::Get().SetOverrideCursor({});
    }
    ~RBusyCursorPause() {
        if (RWindows::Exist()) RWindows::Get().SetOverrideCursor(busyCursor);
    }
    RBusyCursorPause(const RBusyCursorPause&) = delete;
    RBusyCursorPause& operator=(const RBusyCursorPause&) = delete;

private:
    const std::optional<RStdCursor> busyCursor;
};
