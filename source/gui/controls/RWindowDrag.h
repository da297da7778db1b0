#pragma once

#include "gui/RGeometry.h"

class RWindow;

// Moves a window by its caption, or resizes it by its frame, while the user drags it.
class RWindowDrag {
public:
    // The edges that follow the pointer: -1 for left or top, 1 for right or bottom, 0 for none.
    struct Edges {
        int32_t x = 0;
        int32_t y = 0;

        bool IsNone() const noexcept { return x == 0 && y == 0; }
    };

    explicit RWindowDrag(RWindow& dragWindow) noexcept : window(dragWindow) {}

    // Returns the edges to drag from this point in the window.
    Edges HitTest(RPoint point) const;

    // Starts a drag after a button press at this point. Returns false if nothing can be dragged there.
    bool Begin(RPoint point);
    // Continue follows the pointer; End stops when the button is released. False if there is no drag.
    bool Continue();
    bool End();
    void Cancel() noexcept { isActive = false; }

private:
    RRect GetRect() const;

    RWindow& window;
    bool isActive = false;
    Edges edges;  // none while the window is moved
    // On the screen, when the button was pressed.
    RPoint startPoint;
    RRect startRect;
};
