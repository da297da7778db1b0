#include "gui/controls/RWindowView.h"

#include <algorithm>

#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/scrolling/RScrollBar.h"

namespace {

constexpr RAxis axes[] = {RAxis::Horizontal, RAxis::Vertical};

size_t GetIndex(RAxis axis) noexcept {
    return axis == RAxis::Horizontal ? 0 : 1;
}

}  // namespace

RScrollBar* RWindowView::Find(RAxis axis) const noexcept {
    return static_cast<RScrollBar*>(bars[GetIndex(axis)].Get());
}

RScrollBar& RWindowView::GetBar(RAxis axis) {
    if (RScrollBar* const bar = Find(axis)) return *bar;
    auto& bar = window.Add<RScrollBar>({}, axis);
    bar.isOverlay = true;
    bar.savesState = false;
    bar.onChange.Connect(&window, &RWindow::Update);
    bars[GetIndex(axis)] = &bar;
    return bar;
}

int32_t RWindowView::GetThickness(RAxis axis) {
    const RStyle& style = window.GetStyle();
    return RAlong(RCrossAxis(axis), style.GetDefaultSize(GetBar(axis))) +
           style.GetStdSpace(RStdSpace::ScrollerLayoutSpace);
}

RSize RWindowView::LimitToScreen(RSize needed) {
    const RWindow* const owner = window.GetOwner();
    const RSize screen = (owner && !window.CanUpdate() ? *owner : window).GetWorkArea().Size();
    RSize size = needed;
    for (const RAxis axis : axes)
        if (RAlong(axis, needed) > RAlong(axis, screen)) RAlong(RCrossAxis(axis), size) += GetThickness(axis);
    return {std::min(size.width, screen.width), std::min(size.height, screen.height)};
}

// Places a bar beside the visible part, at the edge of the whole area.
void RWindowView::PlaceBar(RScrollBar& bar, const RRect& visible, RRect whole) {
    const RAxis crossAxis = RCrossAxis(bar.GetOrientation());
    RRect barArea = visible;
    REnd(crossAxis, barArea) = REnd(crossAxis, whole);
    RBegin(crossAxis, barArea) =
        REnd(crossAxis, whole) + 1 - RAlong(crossAxis, window.GetStyle().GetDefaultSize(bar));
    bar.positionInParent = barArea.Corner();
    bar.SetSize(visible.IsEmpty() ? RSize() : barArea.Size());
}

RRect RWindowView::Place(RRect& area) {
    const RSize size = window.GetSize();
    const RSize needed = window.IsCollapsed() ? RSize() : window.GetMinimalSize();
    RSize missing;
    const auto measure = [&](RAxis axis) {
        const RAxis crossAxis = RCrossAxis(axis);
        const int32_t taken = RAlong(crossAxis, missing) > 0 ? GetThickness(crossAxis) : 0;
        RAlong(axis, missing) = std::max(RAlong(axis, needed) - (RAlong(axis, size) - taken), 0);
    };
    for (const RAxis axis : {RAxis::Horizontal, RAxis::Vertical, RAxis::Horizontal, RAxis::Vertical})
        measure(axis);

    const RRect whole = area;
    for (const RAxis axis : axes)
        if (RAlong(axis, missing) > 0) REnd(RCrossAxis(axis), area) -= GetThickness(axis);
    RRect contents = area;
    for (const RAxis axis : axes) {
        const bool isNeeded = RAlong(axis, missing) > 0;
        if (RScrollBar* const bar = isNeeded ? &GetBar(axis) : Find(axis)) {
            const int32_t visible = RAlong(axis, area.Size());
            const int32_t length = visible + RAlong(axis, missing);
            constexpr int32_t step = 40;
            bar->SetRange({.maximum = length - 1,
                           .page = std::max(visible, 0),
                           .step = step,
                           .position = bar->GetPosition()});
            RBegin(axis, contents) -= bar->GetPosition();
            REnd(axis, contents) = RBegin(axis, contents) + length - 1;
            PlaceBar(*bar, isNeeded ? area : RRect(), whole);
        }
    }
    contentCorner = contents.Corner();
    return contents;
}

bool RWindowView::IsScrolledByWheel() const {
    const RScrollBar* const bar = Find(RAxis::Vertical);
    return bar && bar->IsShown();
}

bool RWindowView::ScrollByWheel(const RSystemEvent& event) {
    return IsScrolledByWheel() && Find(RAxis::Vertical)->OnEvent(event);
}

void RWindowView::Reveal(const RControl& inner) {
    RRect target = RRect::FromCorner(inner.GetWindowPosition() - contentCorner, inner.GetSize());
    bool hasMoved = false;
    for (const RAxis axis : axes)
        if (RScrollBar* const bar = Find(axis); bar && bar->IsShown())
            hasMoved |= bar->RevealPart(RBegin(axis, target), REnd(axis, target));
    if (hasMoved) window.Update();
}
