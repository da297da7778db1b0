#pragma once

#include <memory>
#include <typeindex>

#include "gui/controls/RWindow.h"

// For a function that opens a window and has no member to hold it by: the control holds it, one of each
// class.
//
//     RHoldWindow<RMorphWindow>(column).Make(&column, plugin).ShowModeless();
template <class Window>
RWindowPointer<Window>& RHoldWindow(RControl& owner) {
    struct Held final : RObject {
        RWindowPointer<Window> window;
    };
    std::unique_ptr<RObject>& held = owner.heldWindows[typeid(Window)];
    if (!held) held = std::make_unique<Held>();
    return static_cast<Held&>(*held).window;
}
