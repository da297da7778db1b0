#include "gui/controls/scrolling/RScrollBar.h"

#include <algorithm>
#include <cmath>

#include "streams/xml/RXMLItem.h"
#include "values/RRounding.h"

RScrollBar::RScrollBar(RControl& newParent, const RString& newName, RAxis newOrientation)
    : RControl(newParent, newName) {
    isTabStop = false;
    highlightsHover = true;
    usesParentHelp = true;
    layoutPlacement = RAlignment::Center;
    SetOrientation(newOrientation);
    Disable();
}

RAxis RScrollBar::GetOrientation() const noexcept {
    return GetControlType() == RControlType::HScrollBar ? RAxis::Horizontal : RAxis::Vertical;
}

void RScrollBar::SetOrientation(RAxis newOrientation) {
    const bool isHorizontal = newOrientation == RAxis::Horizontal;
    layoutRatio = isHorizontal ? RPoint{100, 0} : RPoint{0, 100};
    SetControlType(isHorizontal ? RControlType::HScrollBar : RControlType::VScrollBar);
}

// --- Range and position ----------------------------------------------------------------------------------

void RScrollBar::SetRange(const RScrollRange& newRange) {
    const std::optional<int32_t> dragOffset = range.dragOffset;
    range = newRange;
    range.dragOffset = dragOffset;
    const int64_t length = std::max<int64_t>(0, int64_t{range.maximum} - range.minimum + 1);
    range.page = static_cast<int32_t>(std::clamp<int64_t>(range.page, 0, length));
    Store(range.position);
    Invalidate();
    SetEnabled(range.page < length);
}

bool RScrollBar::Store(int64_t position) {
    const int32_t stored = range.Limit(position);
    if (stored == range.position) return false;
    range.position = stored;
    Invalidate();
    return true;
}

bool RScrollBar::RevealPart(int32_t begin, int32_t end) {
    return Store(std::min(begin, std::max(range.position, end - range.page + 1)));
}

void RScrollBar::ScrollTo(int64_t position) {
    if (Store(position)) PostChangeEvent();
}

// --- User input ------------------------------------------------------------------------------------------

bool RScrollBar::OnEvent(const RSystemEvent& event) {
    switch (event.type) {
        case RSystemEvent::MouseMove:
            if (!range.dragOffset) return RControl::OnEvent(event);
            [[fallthrough]];
        case RSystemEvent::LeftDown:
            ScrollTo(GetStyle().HandleScrollBarEvent(*this, range, event));
            return true;
        case RSystemEvent::LeftUp:
            range.dragOffset.reset();
            return true;
        case RSystemEvent::MouseWheel:
            ScrollByWheel(event);
            return true;
        case RSystemEvent::KeyDown:
            return ScrollByKey(event.keyCode) || RControl::OnEvent(event);
        case RSystemEvent::KeyUp:
            return (event.keyCode >= RKey::PageUp && event.keyCode <= RKey::Down) || RControl::OnEvent(event);
        default:
            return RControl::OnEvent(event);
    }
}

// One notch is one step. Turning the wheel away from the user scrolls up, or to the right.
void RScrollBar::ScrollByWheel(const RSystemEvent& event) {
    const double turned = event.wheelDelta / 120.0;
    const double notches = std::abs(turned) < 1 ? event.GetWheelSteps() : turned;
    const auto amount = RNarrow<int64_t>(RRoundHalfUp(range.step * notches));
    ScrollTo(range.position + (GetOrientation() == RAxis::Horizontal ? amount : -amount));
}

// Up and Right scroll in the same direction, just as both increase values.
bool RScrollBar::ScrollByKey(int32_t keyCode) {
    switch (keyCode) {
        case RKey::PageUp:
            PageBack();
            return true;
        case RKey::PageDown:
            PageForward();
            return true;
        case RKey::Home:
            ScrollToMinimum();
            return true;
        case RKey::End:
            ScrollToMaximum();
            return true;
        case RKey::Left:
        case RKey::Down:
            StepForward();
            return true;
        case RKey::Up:
        case RKey::Right:
            StepBack();
            return true;
        default:
            return false;
    }
}

// --- Saved state -----------------------------------------------------------------------------------------

bool RScrollBar::SaveState(RXMLItem& item) const {
    RControl::SaveState(item);
    item.SetAttributeInt("mmin", range.minimum);
    item.SetAttributeInt("mmax", range.maximum);
    item.SetAttributeInt("pos", range.position);
    item.SetAttributeInt("pagesize", range.page);
    return true;
}

void RScrollBar::LoadState(const RXMLItem& item) {
    const RControlPointer<RScrollBar> alive(this);
    RControl::LoadState(item);
    if (!alive) return;
    const auto read = [&](const RString& name, int32_t fallback) {
        const RString* const text = item.FindAttribute(name);
        return text ? RNarrow<int32_t>(text->ToInteger()) : fallback;
    };
    SetRange({.minimum = read("mmin", range.minimum),
              .maximum = read("mmax", range.maximum),
              .page = read("pagesize", range.page),
              .step = range.step,
              .position = read("pos", range.position)});
}

// --- Looks -----------------------------------------------------------------------------------------------

void RScrollBar::Paint(RDrawer& drawer) {
    GetStyle().PaintScrollBar(*this, drawer, range);
}

RStdCursor RScrollBar::GetCursor(RPoint point) {
    return GetStyle().HitTestScrollBar(*this, range, point);
}
