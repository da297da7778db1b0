#include "gui/system/RNativeWindow.h"

#include <algorithm>

#include "foundation/RFlagScope.h"
#include "gui/system/RExceptionReporter.h"
#include "gui/system/RWindowPart.h"
#include "gui/system/RWindows.h"

// --- Painting --------------------------------------------------------------------------------------------

void RNativeWindow::InvalidatePart(RWindowPart& part, const RRect& area) {
    const RRect visible = area.Intersection(part.GetVisibleRect());
    const RPoint place = part.GetWindowPosition();
    if (part.waitingArea.Covers(visible) && part.waitingPlace == place) return;
    part.waitingPlace = place;
    part.waitingArea = part.waitingArea.Union(visible);

    const RRect inWindow = visible.Moved(place);
    // A part that paints nothing shows what is behind it, so the part behind it is repainted.
    RWindowPart* shown = &part;
    while (!shown->HasImage() && shown->GetParent())
        shown = shown->GetParent();
    if (shown != &part)
        shown->waitingArea = shown->waitingArea.Union(
            inWindow.Moved(RPoint() - shown->GetWindowPosition()).Intersection(shown->GetVisibleRect()));

    if (descriptor) RWindows::GetSystem().InvalidateWindow(*this, inWindow);
}

const RBitmap& RNativeWindow::Paint() {
    if (isPainting) return picture;  // something that is being painted has asked for the picture
    const RFlagScope painting(isPainting);
    RWindowPart& root = GetRootPart();
    if (picture.Size() != root.GetSize()) {
        picture.SetSize(root.GetSize());
        root.ReleaseImage();
    }
    painted.clear();
    PaintPart(root);
    return picture;
}

namespace {

RRect GetSeenArea(const RWindowPart& part) noexcept {
    return part.GetVisibleRect().Intersection(RRect::FromCorner({}, part.GetSize()));
}

// Returns the part that is the background of this one: the nearest ancestor that paints something.
RWindowPart* FindBackdrop(const RWindowPart& part) noexcept {
    RWindowPart* around = part.GetParent();
    while (around && !around->HasImage())
        around = around->GetParent();
    return around;
}

// Extends a range to at least two pixels if there is room, because antialiased lines need two.
void Lengthen(int32_t& first, int32_t& last, int32_t begin, int32_t end) noexcept {
    if (first != last) return;
    if (last < end)
        ++last;
    else
        first = std::max(first - 1, begin);
}

}  // namespace

// Paints a part, then its children.
void RNativeWindow::PaintPart(RWindowPart& part) {
    const RRect waiting = std::exchange(part.waitingArea, {});
    if (!part.IsVisible() || part.GetSize().IsEmpty()) return;

    // If one part fails, the others are still painted.
    if (part.HasImage())
        RExceptionReporter::Guard("RNativeWindow::PaintPart", false, [&] {
            if (part.paintedSize == part.GetSize())
                PaintAgain(part, waiting);
            else
                PaintAtFirst(part);
        });
    for (size_t index = 0; RWindowPart* const child = part.GetPart(index); ++index)
        PaintPart(*child);
    part.OnPainted();
}

// Most parts are painted only once while a window is open, and allocating an image takes longer than painting
// it. So they don't get an image of their own yet, but share this one. Only one window paints at a time
// (RGUILock).
void RNativeWindow::PaintAtFirst(RWindowPart& part) {
    part.image.Clear();
    const RRect seen = GetSeenArea(part);
    if (seen.IsEmpty()) return;
    part.paintedSize = part.GetSize();
    if (!part.GetParent()) return PaintArea(part, picture, seen);
    static RBitmap kept;
    RBitmap image = std::exchange(kept, {});
    image.SetSize(part.GetSize());
    PaintArea(part, image, seen);
    kept = std::move(image);
}

void RNativeWindow::PaintAgain(RWindowPart& part, const RRect& waiting) {
    const RRect area = FindAreaToPaint(part, waiting);
    if (area.IsEmpty()) return;
    if (area == GetSeenArea(part))
        part.image.SetSize(part.GetSize());
    else
        KeepImage(part);
    PaintArea(part, part.image, area);
}

// Returns the area that has changed, and what lies over an area that was just painted, because it has to
// cover that again.
RRect RNativeWindow::FindAreaToPaint(const RWindowPart& part, const RRect& waiting) const {
    const RRect seen = GetSeenArea(part);
    RRect area = waiting;
    for (const Painted& below : painted)
        area = area.Union(below.area.Moved(RPoint() - part.GetWindowPosition()).Intersection(seen));
    area = area.Intersection(seen);
    if (area.IsEmpty()) return area;
    Lengthen(area.left, area.right, seen.left, seen.right);
    Lengthen(area.top, area.bottom, seen.top, seen.bottom);
    return area;
}

void RNativeWindow::PaintArea(RWindowPart& part, RBitmap& image, const RRect& area) {
    DrawArea(part, image, area);
    const RRect inWindow = area.Moved(part.GetWindowPosition());
    if (&image != &picture) picture.CopyRect(inWindow, image, area.Corner());
    painted.push_back({&part, inWindow});
}

void RNativeWindow::DrawArea(RWindowPart& part, RBitmap& image, const RRect& area) {
    image.SetClipRect(area);
    if (RWindowPart* const backdrop = FindBackdrop(part)) {
        const RRect inWindow = area.Moved(part.GetWindowPosition());
        if (ShowsOnly(*backdrop, inWindow))
            image.CopyRect(area, picture, inWindow.Corner());
        else
            image.CopyRect(area, KeepImage(*backdrop), inWindow.Corner() - backdrop->GetWindowPosition());
    } else {
        for (int32_t y = area.top; y <= area.bottom; ++y)
            std::fill_n(image.At(area.left, y), area.Width(), RColor{0, 0, 0, 255});
    }
    part.PaintImage(image);
    image.SetClipRect(image.Bounds());
}

// Returns true if the picture shows only this part there: it has just been painted, and nothing else over it.
bool RNativeWindow::ShowsOnly(const RWindowPart& part, const RRect& area) const noexcept {
    const auto last = std::find_if(painted.rbegin(), painted.rend(), [&](const Painted& each) {
        return each.part == &part || !each.area.Intersection(area).IsEmpty();
    });
    return last != painted.rend() && last->part == &part && last->area.Covers(area);
}

const RBitmap& RNativeWindow::KeepImage(RWindowPart& part) {
    if (part.image.Size() != part.GetSize())
        RExceptionReporter::Guard("RNativeWindow::KeepImage", false, [&] {
            part.image.SetSize(part.GetSize());
            DrawArea(part, part.image, GetSeenArea(part));
        });
    return part.image;
}

// --- User input ------------------------------------------------------------------------------------------

namespace {

// Returns the press that a double click counts as if no control uses the double click.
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

    if (isPress && !RWindows::Get().AreClicksIgnored()) LeaveDialog();
    if (living.expired()) return true;
    if (IsBlocked()) {
        ShowPointer();
        if (isPress) Activate();  // the press has given the focus to the host's window around this one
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
    // A release isn't ignored: it may belong to an earlier press, and has no effect without one.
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
