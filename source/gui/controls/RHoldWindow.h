#pragma once

#include <memory>
#include <typeindex>

#include "gui/controls/RWindow.h"

// Returns the pointer that a control keeps for a window it opens, one for each window class:
//
//     RHoldWindow<RSettingsWindow>(editor).Show(&editor, plugin);
//     RHoldWindow<RMorphWindow>(column).Make(&column, plugin).ShowModeless();
//
// These windows close when the control is deleted, after the members of its derived class have been
// destroyed. If a window uses those members, hold it in an RWindowPointer that is a member, too.
template <class Window>
RWindowPointer<Window>& RHoldWindow(RControl& owner) {
    struct Held final : RObject {
        RWindowPointer<Window> window;
    };
    std::unique_ptr<RObject>& held = owner.heldWindows[typeid(Window)];
    if (!held) held = std::make_unique<Held>();
    return static_cast<Held&>(*held).window;
}
