#pragma once

#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/system/RWindows.h"

// A window that asks for something: what its class puts above a row of buttons, which close it.
class RDialogWindow : public RWindow {
public:
    // Without a title it has no caption, and is moved by any place of it that has no other use.
    RDialogWindow(RControl& newOwner, const RString& newName, const RString& title);

    RSize GetMinimalContentSize() override;  // a part of the screen that looks like one

protected:
    RButton& AddButton(const RString& buttonName, RStdButton kind);

private:
    RLayout& buttons;
};

// While this lives, the pointer looks as usual, although something takes long: the user is asked.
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
