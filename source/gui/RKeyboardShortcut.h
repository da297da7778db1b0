#pragma once

#include <cstdint>

#include "foundation/events/REvent.h"

// A key that was pressed, and what the shortcut that answers it has to say.
struct ROnKeyboardShortcutParams : ROnNotifyParams {
    int32_t keyCode = 0;
    uint8_t modifiers = 0;  // keys and mouse buttons that are down; the buttons do not count
    int32_t x = 0;          // the pointer
    int32_t y = 0;
    bool isPreview = false;  // before the focused control sees the key
    int32_t shortcutValue = 0;
    void* shortcutData = nullptr;
};

// The key that a handler waits for:
//   ROnKeyboardShortcut shortcuts;
//   shortcuts.Connect(this, &Window::OnSave, {.keyCode = 'S', .modifiers = control});
struct RKeyboardShortcut {
    int32_t keyCode = 0;
    uint8_t modifiers = 0;
    bool allowsOthers = false;  // modifiers besides these may be down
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
