#include "gui/controls/scrolling/RScroller.h"

#include <algorithm>

#include "gui/controls/layouts/RLayoutCorner.h"

RScroller::RScroller(RControl& newParent, const RString& newName, RStretch bars, RControlType type)
    : RControl(newParent, newName) {
    SetControlType(type);
    isTabStop = false;
    isPassive = true;
    sizing.countsChildren = false;
    auto& edges = AddLayout<RLayoutCorner>();
    edges.standardSpace = RStdSpace::ScrollerLayoutSpace;
    edges.bottom.AddControl(horizontalBar);
    edges.right.AddControl(verticalBar);
    horizontalBar.SetVisible(bars.horizontal);
    verticalBar.SetVisible(bars.vertical);
    horizontalBar.onChange.Connect(this, &RScroller::OnScroll);
    verticalBar.onChange.Connect(this, &RScroller::OnScroll);
}

RSize RScroller::GetMinimalContentSize() {
    const RSize needed = contents.GetMinimalSize();
    return {horizontalBar.IsVisible() ? 0 : needed.width, verticalBar.IsVisible() ? 0 : needed.height};
}

void RScroller::UpdateGeometry() {
    RControl::UpdateGeometry();
    const RSize view = GetClientRect().Size();
    contents.SetSize({ScrollAlong(RAxis::Horizontal, view.width), ScrollAlong(RAxis::Vertical, view.height)});
}

int32_t RScroller::ScrollAlong(RAxis axis, int32_t view) {
    RScrollBar& bar = axis == RAxis::Horizontal ? horizontalBar : verticalBar;
    const int32_t length = bar.IsVisible() ? std::max(RAlong(axis, contents.GetMinimalSize()), view) : view;
    constexpr int32_t stepPixels = 16;
    bar.SetRange({.maximum = length - 1, .page = view, .step = stepPixels, .position = bar.GetPosition()});
    RAlong(axis, contents.scrollOffset) = -bar.GetPosition();
    return length;
}

void RScroller::Reveal(const RControl& inner) {
    if (!contents.Contains(&inner)) return;
    const RRect target =
        RRect::FromCorner(inner.GetWindowPosition() - contents.GetWindowPosition(), inner.GetSize());
    const bool hasScrolledX = horizontalBar.RevealPart(target.left, target.right);
    if (verticalBar.RevealPart(target.top, target.bottom) || hasScrolledX) Update();
}

void RScroller::Actualise() {
    contents.UpdateMinimalSize();
    Update();
}

bool RScroller::OnEvent(const RSystemEvent& event) {
    return event.type == RSystemEvent::MouseWheel ? verticalBar.OnEvent(event) : RControl::OnEvent(event);
}

// The wheel scrolls vertically if there is a vertical scroll bar, even over the horizontal one.
bool RScroller::PreviewEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::MouseWheel && horizontalBar.IsHovered() && verticalBar.IsShown())
        return verticalBar.OnEvent(event);
    return RControl::PreviewEvent(event);
}
