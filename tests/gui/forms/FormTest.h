#pragma once

#include "gui/controls/ControlTest.h"
#include "gui/controls/RControlContent.h"
#include "gui/forms/RMessages.h"
#include "module/RModuleUse.h"
#include "streams/TestDisk.h"

// A window with rows, and a user who reads what it tells him.
class FormTest : public ControlTest {
protected:
    // Closes the message that the action opens, and gives what it said; empty: there was none.
    template <class Action>
    RString ReadMessageOf(const Action& action) {
        message = {};
        // It stays for the next message when there is none now.
        user.Later([this] {
            const RControl* const text = Find(*RWindow::GetAll().back(), "Info");
            if (!text) return;
            message = *static_cast<const RControlContent*>(text)->GetContent()->text;
            user.Key(RKey::Escape);
        });
        action();
        user.Settle();
        return message;
    }

    const TestDisk disk;
    const RModuleUse module;
    RWindow window{nullptr, "window", "Window"};

private:
    RString message;
};
