#include "gui/controls/RWindowDrag.h"

#include <algorithm>

#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/system/RWindows.h"

RWindowDrag::Edges RWindowDrag::HitTest(RPoint point) const {
    if (window.IsCollapsed() || window.IsMaximized() || window.ChildAt(point)) return {};
    constexpr int32_t grip = 6;
    const RSize size = window.GetSize();
    const auto near = [](int32_t position, int32_t extent, int32_t zone) {
        return position < zone || position > extent - zone;
    };
    const bool isCorner = near(point.x, size.width, 4 * grip) && near(point.y, size.height, 4 * grip);
    const int32_t zone = isCorner ? 4 * grip : grip;
    // The host places an embedded window, so its left and top edges can't be dragged.
    const auto find = [&](bool isResizable, int32_t position, int32_t extent) {
        if (!isResizable) return 0;
        if (position > extent - zone) return 1;
        return position < zone && !window.IsEmbedded() ? -1 : 0;
    };
    return {find(window.isResizable.horizontal, point.x, size.width),
            find(window.isResizable.vertical, point.y, size.height)};
}

bool RWindowDrag::Begin(RPoint point) {
    if (window.IsMaximized()) return false;
    edges = HitTest(point);
    if (edges.IsNone()) {
        const bool isHandle = !window.movesByCaptionOnly || window.GetStyle().IsPointInCaption(window, point);
        if (!isHandle || !window.isMovable || window.IsEmbedded()) return false;
    }
    startPoint = RWindows::GetSystem().GetCursorScreenPosition();
    startRect = RWindows::GetSystem().GetWindowRect(window);
    window.CaptureMouse();
    isActive = true;
    return true;
}

// Returns the window's rectangle for the current pointer position.
RRect RWindowDrag::GetRect() const {
    const RPoint delta = RWindows::GetSystem().GetCursorScreenPosition() - startPoint;
    if (edges.IsNone()) return startRect.Moved(delta);

    const RSize minimum = window.GetMinimalWindowSize();
    const RSize maximum = window.GetMaximalWindowSize();
    RRect rect = startRect;
    for (const RAxis axis : {RAxis::Horizontal, RAxis::Vertical}) {
        const int32_t edge = axis == RAxis::Horizontal ? edges.x : edges.y;
        const int32_t extent =
            std::clamp(RAlong(axis, startRect.Size()) + edge * RAlong(axis, delta), RAlong(axis, minimum),
                       std::max(RAlong(axis, minimum), RAlong(axis, maximum)));
        if (edge > 0) REnd(axis, rect) = RBegin(axis, rect) + extent - 1;
        if (edge < 0) RBegin(axis, rect) = REnd(axis, rect) - extent + 1;
    }
    return rect;
}

bool RWindowDrag::Continue() {
    if (!isActive) return false;
    const RRect rect = GetRect();
    if (edges.IsNone())
        RWindows::GetSystem().SetWindowPosition(window, rect.Corner());
    else if (window.IsEmbedded())
        window.SetSize(rect.Size());  // requests the size from the host
    else
        RWindows::GetSystem().SetWindowRect(window, rect);
    return true;
}

bool RWindowDrag::End() {
    if (!Continue()) return false;
    isActive = false;
    window.ReleaseMouse();
    return true;
}
