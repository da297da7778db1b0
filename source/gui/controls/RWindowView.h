#pragma once

#include <array>

#include "gui/controls/RControlPointer.h"
#include "gui/controls/layouts/RAxis.h"

class RControl;
class RScrollBar;
class RWindow;
struct RSystemEvent;

// What one sees of a window that is smaller than it has to be: in a large style on a small screen, or where a
// host has little room. Its contents scroll then, and the caption stays.
class RWindowView {
public:
    explicit RWindowView(RWindow& itsWindow) noexcept : window(itsWindow) {}

    // The size for a window that needs this one. Where the screen ends there is room for a bar.
    RSize LimitToScreen(RSize needed);

    // Gives the place of the contents, which reach out of the window. `area` keeps what one sees of them.
    RRect Place(RRect& area);
    bool IsScrolledByWheel() const;
    bool ScrollByWheel(const RSystemEvent& event);
    void Reveal(const RControl& inner);

private:
    RScrollBar* Find(RAxis axis) const noexcept;
    RScrollBar& GetBar(RAxis axis);
    void PlaceBar(RScrollBar& bar, const RRect& seen, RRect whole);
    int32_t GetThickness(RAxis axis);  // of the bar along this axis, with the space beside it

    RWindow& window;
    RPoint contentCorner;
    std::array<RControlPointer<>, 2> bars;  // made when they are needed, and empty when they aren't
};
