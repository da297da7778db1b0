#pragma once

#include <cstdint>

#include "gui/RGeometry.h"

class RControl;
class RWindow;

// The mouse in a window: the control under the pointer, the control that has captured it, and which buttons
// are pressed.
class RWindowMouse {
public:
    explicit RWindowMouse(RWindow& mouseWindow) noexcept : window(mouseWindow) {}

    // Returns the control that has captured the mouse, or else the innermost enabled control at this point.
    RControl& FindTarget(RPoint point) const;

    // Sets the innermost control under the pointer, or null when the pointer has left the window. It and its
    // parents are hovered, and get MouseEnter and MouseLeave. Does nothing while the mouse is captured.
    void Hover(RControl* innermost);

    RControl* GetCaptureOwner() const noexcept { return captureOwner; }
    void Capture(RControl& control);
    void Release();
    // Called when another window or another program has taken the mouse.
    void LoseCapture();

    // Called when a button is pressed on a control, which then captures the mouse until all buttons are
    // released. Buttons are bits of RSystemEvent::Modifiers.
    void Press(RControl& control, uint8_t button);
    bool IsPressed(const RControl& control, uint8_t button) const noexcept {
        return captureOwner == &control && (pressedButtons & button);
    }
    void ReleaseButton(uint8_t button);
    // Call it with the modifiers of each mouse move. If they contain none of the pressed buttons, their
    // release was lost, and the press is cancelled.
    void CheckButtons(uint8_t modifiers) {
        if (pressedButtons != 0 && (pressedButtons & modifiers) == 0) CancelPress();
    }
    // Cancels the press on this control or on one inside it, when it can't have the mouse any more.
    void CancelPressIn(const RControl& control);

    void Forget(const RControl& control) noexcept;

private:
    void CancelPress();

    RWindow& window;
    RControl* hovered = nullptr;  // the innermost control
    RControl* captureOwner = nullptr;
    uint8_t pressedButtons = 0;  // pressed on captureOwner
};
