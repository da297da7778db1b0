#pragma once

#include <cstdint>

#include "gui/RGeometry.h"

class RControl;
class RWindow;

// Where the pointer is in a window, and which control its buttons belong to.
class RWindowMouse {
public:
    explicit RWindowMouse(RWindow& mouseWindow) noexcept : window(mouseWindow) {}

    // Whoever has captured the mouse, or the innermost control at that place that wants it.
    RControl& FindTarget(RPoint point) const;

    // The pointer is over a control, and over all that it is in; each of them hears when it comes and goes.
    // Null: it has left the window. While the mouse is captured, nothing changes.
    void Hover(RControl* innermost);

    RControl* GetCaptor() const noexcept { return captor; }
    void Capture(RControl& control);
    void Release();
    // Somebody else has it now: another window, or another program.
    void LoseCapture();

    // A button went down on a control, which captures the mouse until all of them are up again. Buttons are
    // bits of RSystemEvent's modifiers.
    void Press(RControl& control, uint8_t button);
    bool IsPressed(const RControl& control, uint8_t button) const noexcept {
        return captor == &control && (pressedButtons & button);
    }
    void Unpress(uint8_t button);
    // A move tells which buttons are down. With none of them, a release has got lost.
    void CheckButtons(uint8_t modifiers) {
        if (pressedButtons != 0 && (pressedButtons & modifiers) == 0) CancelPress();
    }
    // Of this control, or of one in it, when it can't have the mouse any more.
    void CancelPressIn(const RControl& control);

    void Forget(const RControl& control) noexcept;

private:
    void CancelPress();

    RWindow& window;
    RControl* hovered = nullptr;  // the innermost one
    RControl* captor = nullptr;
    uint8_t pressedButtons = 0;  // that went down on the captor
};
