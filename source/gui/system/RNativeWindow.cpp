#include "gui/system/RNativeWindow.h"

#include <algorithm>

#include "foundation/RException.h"
#include "foundation/RFlagScope.h"
#include "gui/system/RWindowPart.h"
#include "gui/system/RWindows.h"

// --- Painting --------------------------------------------------------------------------------------------

void RNativeWindow::InvalidatePart(RWindowPart& part, const RRect& area) {
    const RRect visible = area.Intersection(part.GetVisibleRect());
    if (part.waitingArea.Covers(visible)) return;
    part.waitingArea = part.waitingArea.Union(visible);

    const RRect inWindow = visible.Moved(part.GetWindowPosition());
    // What paints nothing shows what is behind it.
    RWindowPart* shown = &part;
    while (!shown->HasImage() && shown->GetParent())
        shown = shown->GetParent();
    if (shown != &part)
        shown->waitingArea = shown->waitingArea.Union(
            inWindow.Moved(RPoint() - shown->GetWindowPosition()).Intersection(shown->GetVisibleRect()));

    if (descriptor) RWindows::GetSystem().InvalidateWindow(*this, inWindow);
}

const RBitmap& RNativeWindow::Paint() {
    if (isPainting) return picture;  // something that paints wants to see the result
    const RFlagScope painting(isPainting);
    RWindowPart& root = GetRootPart();
    if (picture.Size() != root.GetSize()) {
        picture.SetSize(root.GetSize());
        root.ReleaseImage();
    }
    painted.clear();
    PaintPart(root, nullptr);
    return picture;
}

// From the bottom up. The backdrop is what a part is painted onto: the next one around it that has an image.
void RNativeWindow::PaintPart(RWindowPart& part, RWindowPart* backdrop) {
    const RRect waiting = std::exchange(part.waitingArea, {});
    if (!part.IsVisible() || part.GetSize().IsEmpty()) return;

    if (part.HasImage()) {
        // One part that fails leaves the others their chance.
        RGuard("RNativeWindow::PaintPart", [&] {
            const RRect area = FindAreaToPaint(part, waiting);
            if (!area.IsEmpty()) PaintArea(part, backdrop, area);
        });
        backdrop = &part;
    }
    for (size_t index = 0; RWindowPart* const child = part.GetPart(index); ++index)
        PaintPart(*child, backdrop);
    part.OnPainted();
}

namespace {

// At least two pixels long, where there is room: lines between pixels are not drawn into less.
void Lengthen(int32_t& first, int32_t& last, int32_t begin, int32_t end) noexcept {
    if (first != last) return;
    if (last < end)
        ++last;
    else
        first = std::max(first - 1, begin);
}

}  // namespace

// Besides what has changed, that is what lies over something that was painted just now: it has to cover that
// again.
RRect RNativeWindow::FindAreaToPaint(RWindowPart& part, const RRect& waiting) const {
    const RRect visible = part.GetVisibleRect().Intersection(RRect::FromCorner({}, part.GetSize()));
    if (part.image.Size() != part.GetSize()) {
        part.image.SetSize(part.GetSize());
        return visible;
    }
    RRect area = waiting;
    for (const RRect& below : painted)
        area = area.Union(below.Moved(RPoint() - part.GetWindowPosition()).Intersection(visible));
    area = area.Intersection(visible);
    if (area.IsEmpty()) return area;
    Lengthen(area.left, area.right, visible.left, visible.right);
    Lengthen(area.top, area.bottom, visible.top, visible.bottom);
    return area;
}

void RNativeWindow::PaintArea(RWindowPart& part, const RWindowPart* backdrop, const RRect& area) {
    const RPoint corner = part.GetWindowPosition();
    part.image.SetClipRect(area);
    if (backdrop)
        part.image.CopyRect(area, backdrop->image, area.Corner() + corner - backdrop->GetWindowPosition());
    else
        for (int32_t y = area.top; y <= area.bottom; ++y)
            std::fill_n(part.image.At(area.left, y), area.Width(), RColor{0, 0, 0, 255});
    part.PaintImage(part.image);
    part.image.SetClipRect(part.image.Bounds());

    const RRect inWindow = area.Moved(corner);
    picture.CopyRect(inWindow, part.image, area.Corner());
    if (std::none_of(painted.begin(), painted.end(),
                     [&](const RRect& below) { return below.Covers(inWindow); }))
        painted.push_back(inWindow);
}

// --- What the user does ----------------------------------------------------------------------------------

namespace {

// The press that a double click is for everyone who doesn't know double clicks.
std::optional<RSystemEvent::Type> GetPressOf(RSystemEvent::Type type) {
    switch (type) {
        case RSystemEvent::LeftDoubleClick:
            return RSystemEvent::LeftDown;
        case RSystemEvent::RightDoubleClick:
            return RSystemEvent::RightDown;
        case RSystemEvent::MiddleDoubleClick:
            return RSystemEvent::MiddleDown;
        default:
            return {};
    }
}

}  // namespace

bool RNativeWindow::HandleMouse(const RSystemEvent& event) {
    const std::weak_ptr living = GetLife();
    const std::optional<RSystemEvent::Type> press = GetPressOf(event.type);
    const bool isPress = press || event.type <= RSystemEvent::MiddleDown;

    if (IsBlocked()) {
        ShowPointer();
        if (isPress) Activate();  // the press has given the keyboard to the host's window around this one
        return false;
    }
    if (!IsActive() && !TakesMouseWhileInactive(event.point)) {
        if (!isPress && !ActivatesOnAnyMouseEvent()) {
            ShowPointer();
            return false;
        }
        Activate();
        if (living.expired()) return true;
    }
    // A release goes with a press that may have come before, and means nothing without it.
    if ((isPress || event.type == RSystemEvent::MouseWheel) && RWindows::Get().AreClicksIgnored())
        return true;

    if (RouteEvent(event) || living.expired()) return true;
    if (!press) return false;
    RSystemEvent again = event;
    again.type = *press;
    return HandleMouse(again);
}

void RNativeWindow::HandleActivation(bool hasKeyboard, RNativeWindow* other) {
    if (hasKeyboard && IsBlocked()) return Activate();
    RouteEvent({.type = RSystemEvent::WindowActivation, .isActive = hasKeyboard, .otherWindow = other});
}
