#pragma once

#include <array>

#include "gui/controls/RControlPointer.h"
#include "gui/controls/layouts/RAxis.h"

class RControl;
class RScrollBar;
class RWindow;
struct RSystemEvent;

// Scrolls the contents of a window that is smaller than its minimal size: in a large style on a small screen,
// or in a host that gives it little room. The caption doesn't scroll.
class RWindowView {
public:
    explicit RWindowView(RWindow& newWindow) noexcept : window(newWindow) {}

    // Returns the size for a window that needs this one: limited to the screen, with room for a scroll bar if
    // the contents don't fit.
    RSize LimitToScreen(RSize needed);

    // Returns the rectangle of all contents, which may exceed the window. Reduces `area` to the visible part.
    RRect Place(RRect& area);
    bool IsScrolledByWheel() const;
    bool ScrollByWheel(const RSystemEvent& event);
    void Reveal(const RControl& inner);

private:
    RScrollBar* Find(RAxis axis) const noexcept;
    RScrollBar& GetBar(RAxis axis);
    void PlaceBar(RScrollBar& bar, const RRect& visible, RRect whole);
    int32_t GetThickness(RAxis axis);  // of the scroll bar along this axis, with the space beside it

    RWindow& window;
    RPoint contentCorner;
    std::array<RControlPointer<>, 2> bars;  // created on demand, and of size zero when not needed
};
