#pragma once

#include <cstdint>

#include "gui/RGeometry.h"

class RNativeWindow;

// What the user does to a window, and what happens to the controls in it.
struct RSystemEvent {
    enum Type : int32_t {
        LeftDown,
        RightDown,
        MiddleDown,
        LeftUp,
        RightUp,
        MiddleUp,
        LeftDoubleClick,  // instead of the second LeftDown
        RightDoubleClick,
        MiddleDoubleClick,
        MouseMove,
        MouseWheel,
        MouseEnter,
        MouseLeave,
        KeyDown,
        KeyUp,
        Character,
        FocusGot,
        FocusLost,
        WindowActivation,
        CollapseChanged,
        WindowHidden
    };

    // Keys and buttons that are down.
    enum Modifiers : uint8_t {
        LeftButton = 1,
        MiddleButton = 2,
        RightButton = 4,
        Control = 16,
        Alt = 32,
        Shift = 64
    };

    Type type = MouseMove;
    RPoint point{};  // the pointer, in the window
    uint8_t modifiers = 0;
    int32_t keyCode = 0;                   // of a key: an RKey, or the capital letter or digit on it
    char16_t character = 0;                // of a Character
    int32_t wheelDelta = 0;                // 120 for a notch, positive away from the user
    bool isActive = false;                 // of a WindowActivation
    RNativeWindow* otherWindow = nullptr;  // the one of ours that becomes active instead, if any

    bool IsMouse() const noexcept { return type <= MouseLeave; }
    bool IsKeyboard() const noexcept { return type >= KeyDown && type <= Character; }

    // Presses what has the focus. Space doesn't: it starts and stops the song in every host.
    bool IsPressKey() const noexcept;

    // Of a press, a release or a double click, as the modifiers have it: their types stand in this order.
    uint8_t GetButton() const noexcept {
        constexpr uint8_t buttons[] = {LeftButton, RightButton, MiddleButton};
        return buttons[type % 3];
    }

    // Less than a notch is a whole step, too.
    int32_t GetWheelSteps() const noexcept {
        if (wheelDelta > -120 && wheelDelta < 120) return (wheelDelta > 0) - (wheelDelta < 0);
        return wheelDelta / 120;
    }
};

// Keys without a character of their own.
struct RKey {
    enum : int32_t {
        Backspace = 8,
        Tab = 9,
        Enter = 13,
        Shift = 16,
        Control = 17,
        Alt = 18,
        Escape = 27,
        Space = 32,
        PageUp = 33,
        PageDown = 34,
        End = 35,
        Home = 36,
        Left = 37,
        Up = 38,
        Right = 39,
        Down = 40,
        Insert = 45,
        Delete = 46,
        F1 = 112
    };
};

inline bool RSystemEvent::IsPressKey() const noexcept {
    return keyCode == RKey::Enter;
}
