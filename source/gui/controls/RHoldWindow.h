#pragma once

#include <memory>
#include <typeindex>

#include "gui/controls/RWindow.h"

// How a control holds the windows that it opens, one of each class:
//
//     RHoldWindow<RSettingsWindow>(editor).Show(&editor, plugin);
//     RHoldWindow<RMorphWindow>(column).Make(&column, plugin).ShowModeless();
//
// They close with the control, when the members of its own class have gone already. A window that needs those
// is held by an RWindowPointer among them.
template <class Window>
RWindowPointer<Window>& RHoldWindow(RControl& owner) {
    struct Held final : RObject {
        RWindowPointer<Window> window;
    };
    std::unique_ptr<RObject>& held = owner.heldWindows[typeid(Window)];
    if (!held) held = std::make_unique<Held>();
    return static_cast<Held&>(*held).window;
}
