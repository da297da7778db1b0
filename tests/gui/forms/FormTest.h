#pragma once

#include "gui/controls/ControlTest.h"
#include "gui/controls/RControlContent.h"
#include "gui/forms/RMessages.h"
#include "module/RModuleReference.h"
#include "streams/TestDisk.h"

// Tests windows with rows. The user reads the messages that open.
class FormTest : public ControlTest {
protected:
    // Runs an action, closes the message that it opens, and returns the text. The text is empty if there was
    // no message.
    template <class Action>
    RString ReadMessageOf(const Action& action) {
        message = {};
        // If no message opens now, this handles the next one.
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
    const RModuleReference module;
    RWindow window{nullptr, "window", "Window"};

private:
    RString message;
};
