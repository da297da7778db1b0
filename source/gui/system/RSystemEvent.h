#pragma once

#include <cstdint>

#include "gui/RGeometry.h"

class RNativeWindow;

// What the user does in a window, and changes that its controls have to know of.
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
    RPoint point{};  // position of the pointer in the window
    uint8_t modifiers = 0;
    int32_t keyCode = 0;                   // for keys: an RKey, or the capital letter or digit on the key
    char16_t character = 0;                // for Character
    int32_t wheelDelta = 0;                // 120 for a notch, positive away from the user
    bool isActive = false;                 // for WindowActivation
    RNativeWindow* otherWindow = nullptr;  // for WindowActivation: our window that becomes active instead

    bool IsMouse() const noexcept { return type <= MouseLeave; }
    bool IsKeyboard() const noexcept { return type >= KeyDown && type <= Character; }

    // Returns true if the key presses the focused control. Space doesn't, as hosts use it for playback.
    bool IsPressKey() const noexcept;

    // Returns the button of a press, release or double click, as in Modifiers. Relies on the order of Type.
    uint8_t GetButton() const noexcept {
        constexpr uint8_t buttons[] = {LeftButton, RightButton, MiddleButton};
        return buttons[type % 3];
    }

    // Returns the number of notches. Less than a notch counts as a whole step.
    int32_t GetWheelSteps() const noexcept {
        if (wheelDelta > -120 && wheelDelta < 120) return (wheelDelta > 0) - (wheelDelta < 0);
        return wheelDelta / 120;
    }
};

// Codes of keys other than letters and digits.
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
