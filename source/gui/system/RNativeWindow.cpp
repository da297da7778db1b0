#include "gui/system/RNativeWindow.h"

#include <algorithm>

#include "foundation/RException.h"
#include "foundation/RFlagScope.h"
#include "gui/system/RWindowPart.h"
#include "gui/system/RWindows.h"

// --- Painting --------------------------------------------------------------------------------------------

void RNativeWindow::InvalidatePart(RWindowPart& part, const RRect& area) {
    const RRect visible = area.Intersection(part.GetVisibleRect());
    const RPoint position = part.GetWindowPosition();
    if (part.dirtyArea.Covers(visible) && part.dirtyPosition == position) return;
    part.dirtyPosition = position;
    part.dirtyArea = part.dirtyArea.Union(visible);

    const RRect windowArea = visible.Moved(position);
    // A part that paints nothing shows what is behind it, so the part behind it is repainted.
    RWindowPart* target = &part;
    while (!target->HasImage() && target->GetParent())
        target = target->GetParent();
    if (target != &part)
        target->dirtyArea = target->dirtyArea.Union(
            windowArea.Moved(RPoint() - target->GetWindowPosition()).Intersection(target->GetVisibleRect()));

    if (descriptor) RWindows::GetSystem().InvalidateWindow(*this, windowArea);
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

RRect GetVisibleArea(const RWindowPart& part) noexcept {
    return part.GetVisibleRect().Intersection(RRect::FromCorner({}, part.GetSize()));
}

// Returns the part that is the background of this one: the nearest ancestor that paints something.
RWindowPart* FindBackdrop(const RWindowPart& part) noexcept {
    RWindowPart* parent = part.GetParent();
    while (parent && !parent->HasImage())
        parent = parent->GetParent();
    return parent;
}

// Extends a range to at least two pixels if there is room, because antialiased lines need two.
void Extend(int32_t& first, int32_t& last, int32_t begin, int32_t end) noexcept {
    if (first != last) return;
    if (last < end)
        ++last;
    else
        first = std::max(first - 1, begin);
}

}  // namespace

// Paints a part, then its children.
void RNativeWindow::PaintPart(RWindowPart& part) {
    const RRect dirty = std::exchange(part.dirtyArea, {});
    if (!part.IsVisible() || part.GetSize().IsEmpty()) return;

    // If one part fails, the others are still painted.
    if (part.HasImage())
        RGuard("RNativeWindow::PaintPart", [&] {
            if (part.paintedSize == part.GetSize())
                Repaint(part, dirty);
            else
                PaintFirstTime(part);
        });
    for (size_t index = 0; RWindowPart* const child = part.GetPart(index); ++index)
        PaintPart(*child);
    part.OnPainted();
}

// Most parts are painted only once while a window is open, and allocating an image takes longer than painting
// it. So they don't get an image of their own yet, but share this one. Only one window paints at a time
// (RGUILock).
void RNativeWindow::PaintFirstTime(RWindowPart& part) {
    part.image.Clear();
    const RRect visible = GetVisibleArea(part);
    if (visible.IsEmpty()) return;
    part.paintedSize = part.GetSize();
    if (!part.GetParent()) return PaintArea(part, picture, visible);
    static RBitmap scratch;
    RBitmap image = std::exchange(scratch, {});
    image.SetSize(part.GetSize());
    PaintArea(part, image, visible);
    scratch = std::move(image);
}

void RNativeWindow::Repaint(RWindowPart& part, const RRect& dirty) {
    const RRect area = FindAreaToPaint(part, dirty);
    if (area.IsEmpty()) return;
    if (area == GetVisibleArea(part))
        part.image.SetSize(part.GetSize());
    else
        KeepImage(part);
    PaintArea(part, part.image, area);
}

// Returns the area of a part that has to be painted: the area that has changed, and each area behind which
// another part was just painted, because this part has to cover that again.
RRect RNativeWindow::FindAreaToPaint(const RWindowPart& part, const RRect& dirty) const {
    const RRect visible = GetVisibleArea(part);
    RRect area = dirty;
    for (const Painted& previous : painted)
        area = area.Union(previous.area.Moved(RPoint() - part.GetWindowPosition()).Intersection(visible));
    area = area.Intersection(visible);
    if (area.IsEmpty()) return area;
    Extend(area.left, area.right, visible.left, visible.right);
    Extend(area.top, area.bottom, visible.top, visible.bottom);
    return area;
}

void RNativeWindow::PaintArea(RWindowPart& part, RBitmap& image, const RRect& area) {
    DrawArea(part, image, area);
    const RRect windowArea = area.Moved(part.GetWindowPosition());
    if (&image != &picture) picture.CopyRect(windowArea, image, area.Corner());
    painted.push_back({&part, windowArea});
}

void RNativeWindow::DrawArea(RWindowPart& part, RBitmap& image, const RRect& area) {
    image.SetClipRect(area);
    if (RWindowPart* const backdrop = FindBackdrop(part)) {
        const RRect windowArea = area.Moved(part.GetWindowPosition());
        if (ShowsOnly(*backdrop, windowArea))
            image.CopyRect(area, picture, windowArea.Corner());
        else
            image.CopyRect(area, KeepImage(*backdrop), windowArea.Corner() - backdrop->GetWindowPosition());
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
        RGuard("RNativeWindow::KeepImage", [&] {
            part.image.SetSize(part.GetSize());
            DrawArea(part, part.image, GetVisibleArea(part));
        });
    return part.image;
}

// --- User input ------------------------------------------------------------------------------------------

namespace {

// Returns the press that a double click counts as if no control uses the double click.
std::optional<RSystemEvent::Type> GetPressType(RSystemEvent::Type type) {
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
    const std::weak_ptr alive = GetLifetime();
    const std::optional<RSystemEvent::Type> press = GetPressType(event.type);
    const bool isPress = press || event.type <= RSystemEvent::MiddleDown;

    if (IsBlocked()) {
        ShowPointer();
        if (isPress) Activate();  // the press has given the focus to the host's window around this one
        return false;
    }
    if (!IsActive() && !TakesMouseWhileInactive(event.point)) {
        if (!isPress) {
            ShowPointer();
            return false;
        }
        Activate();
        if (alive.expired()) return true;
    }
    // A release isn't ignored: it may belong to an earlier press, and has no effect without one.
    if ((isPress || event.type == RSystemEvent::MouseWheel) && RWindows::Get().AreClicksIgnored())
        return true;

    if (RouteEvent(event) || alive.expired()) return true;
    if (!press) return false;
    RSystemEvent again = event;
    again.type = *press;
    return HandleMouse(again);
}

void RNativeWindow::HandleActivation(bool hasFocus, RNativeWindow* other) {
    if (hasFocus && IsBlocked()) return Activate();
    RouteEvent({.type = RSystemEvent::WindowActivation, .isActive = hasFocus, .otherWindow = other});
}
