#pragma once

#include "gui/RGeometry.h"

class RWindow;

// A window under the mouse: pulled along by its caption, or resized by its frame.
class RWindowDrag {
public:
    // The sides that follow the pointer: -1 the left or top one, 1 the right or bottom one, 0 none.
    struct Edges {
        int32_t x = 0;
        int32_t y = 0;

        bool IsNone() const noexcept { return x == 0 && y == 0; }
    };

    explicit RWindowDrag(RWindow& dragWindow) noexcept : window(dragWindow) {}

    // The part of the frame at a place in the window.
    Edges HitTest(RPoint point) const;

    // A button went down there. False when nothing can be dragged from here.
    bool Begin(RPoint point);
    // The pointer has moved; the button is up again. False when nothing was dragged.
    bool Continue();
    bool End();
    void Cancel() noexcept { isActive = false; }

private:
    RRect GetRect() const;

    RWindow& window;
    bool isActive = false;
    Edges edges;  // none of them while it moves
    // On the screen, when the button went down.
    RPoint grabbed;
    RRect startRect;
};
