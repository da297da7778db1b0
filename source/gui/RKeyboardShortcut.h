#pragma once

#include <cstdint>

#include "foundation/events/REvent.h"

// The key press that triggers a shortcut, with the value and the data of that shortcut.
struct ROnKeyboardShortcutParams : ROnNotifyParams {
    int32_t keyCode = 0;
    uint8_t modifiers = 0;  // modifier keys that are down; Accept removes the mouse buttons
    int32_t x = 0;          // pointer position in the window
    int32_t y = 0;
    bool isPreview = false;  // true before the focused control has seen the key
    int32_t shortcutValue = 0;
    void* shortcutData = nullptr;
};

// The key combination for which a handler is called:
//   ROnKeyboardShortcut shortcuts;
//   shortcuts.Connect(this, &Window::OnSave, {.keyCode = 'S', .modifiers = control});
struct RKeyboardShortcut {
    int32_t keyCode = 0;
    uint8_t modifiers = 0;
    bool allowsOthers = false;  // other modifier keys may be down as well
    bool isPreview = false;
    int32_t value = 0;
    void* data = nullptr;

    bool Accept(ROnKeyboardShortcutParams& params) const noexcept {
        constexpr uint8_t mouseButtons = 7;
        params.modifiers &= static_cast<uint8_t>(~mouseButtons);
        const int relevant = allowsOthers ? params.modifiers & modifiers : params.modifiers;
        if (params.isPreview != isPreview || params.keyCode != keyCode || relevant != modifiers) return false;
        params.shortcutValue = value;
        params.shortcutData = data;
        return true;
    }
};

using ROnKeyboardShortcut = REvent<ROnKeyboardShortcutParams, RKeyboardShortcut>;
