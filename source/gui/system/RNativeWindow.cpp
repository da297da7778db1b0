#include "gui/system/RNativeWindow.h"

#include <algorithm>

#include "foundation/RException.h"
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
    RWindowPart& root = GetRootPart();
    if (picture.Size() != root.GetSize()) {
        picture.SetSize(root.GetSize());
        root.ReleaseImage();
    }
    isPainting = true;
    painted.clear();
    PaintPart(root, nullptr);
    isPainting = false;
    return picture;
}

// From the bottom up: whatever lies over something that was painted now has to cover it again.
void RNativeWindow::PaintPart(RWindowPart& part, RWindowPart* backdrop) {
    RRect area = std::exchange(part.waitingArea, {});
    const RSize size = part.GetSize();
    if (!part.IsVisible() || size.IsEmpty()) return;

    const RPoint corner = part.GetWindowPosition();
    if (part.HasImage()) {
        const RRect visible = part.GetVisibleRect().Intersection(RRect::FromCorner({}, size));
        if (part.image.Size() != size) {
            part.image.SetSize(size);
            area = visible;
        }
        for (const RRect& below : painted)
            area = area.Union(below.Moved(RPoint() - corner).Intersection(visible));
        area = area.Intersection(visible);
    }
    if (part.HasImage() && !area.IsEmpty()) {
        part.image.SetClipRect(area);
        if (backdrop)
            part.image.CopyRect(area, backdrop->image,
                                area.Corner() + corner - backdrop->GetWindowPosition());
        else
            for (int32_t y = area.top; y <= area.bottom; ++y)
                std::fill_n(part.image.At(area.left, y), area.Width(), RColor{0, 0, 0, 255});
        // One part that fails leaves the others their chance.
        try {
            part.PaintImage(part.image);
        } catch (const RException&) {
        } catch (...) {
            RReportException("RNativeWindow::PaintPart");
        }
        part.image.SetClipRect(part.image.Bounds());
        const RRect inWindow = area.Moved(corner);
        picture.CopyRect(inWindow, part.image, area.Corner());
        if (std::none_of(painted.begin(), painted.end(),
                         [&](const RRect& below) { return below.Covers(inWindow); }))
            painted.push_back(inWindow);
    }
    for (size_t index = 0; RWindowPart* const child = part.GetPart(index); ++index)
        PaintPart(*child, part.HasImage() ? &part : backdrop);
    part.OnPainted();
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
