#include <algorithm>

#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RCaptionBar.h"

// Computes the sizes and positions of controls.

// --- Layouts ---------------------------------------------------------------------------------------------

void RControl::SetLayout(RLayout* newLayout) noexcept {
    placedBy = newLayout;
    geometry.isLaidOut = newLayout;
}

void RControl::MoveLastLayoutTo(size_t index) {
    if (index + 1 < layouts.size())
        std::rotate(layouts.begin() + static_cast<ptrdiff_t>(index), layouts.end() - 1, layouts.end());
}

void RControl::SetClientControl(RControl* child) {
    clientControl = child;
    if (child) child->geometry.isLaidOut = true;
}

// --- Sizes -----------------------------------------------------------------------------------------------

RSize RControl::GetSize() const noexcept {
    return {geometry.size.width,
            isCollapsed && geometry.collapsedHeight > 0 ? geometry.collapsedHeight : geometry.size.height};
}

void RControl::SetSize(RSize newSize) {
    if (geometry.size == newSize) return;
    geometry.size = newSize;
    if (!parentControl) return Update();
    (geometry.isLaidOut ? parentControl : this)->LayOut();
}

RSize RControl::GetScaledMinimalClientSize() const {
    const RStyle& style = GetStyle();
    return {style.ScaleX(minimalClientSize.width), style.ScaleY(minimalClientSize.height)};
}

RPoint RControl::GetScaledLayoutMargin() const {
    const RStyle& style = GetStyle();
    return {style.ScaleX(layoutMargin.x), style.ScaleY(layoutMargin.y)};
}

int32_t RControl::ComputePlasticSize(RAxis axis, int32_t across) {
    RLayoutNeeds needs;
    RAlong(RAcross(axis), needs.least) = across;
    for (const auto& own : layouts)
        own->AddNeeds(needs, RLayoutSizes::Minimal);
    return RAlong(axis, needs.taken) + RAlong(axis, needs.wanted) - RAlong(axis, needs.spare);
}

int32_t RControl::ComputePlasticOuterSize(RAxis axis, int32_t across) {
    const RStyle& style = GetStyle();
    const int32_t clientAcross = style.ClientFromOuterSize(*this, RAcross(axis), across);
    return style.OuterFromClientSize(*this, axis, ComputePlasticSize(axis, clientAcross));
}

// A plastic client control gets wider or higher, whichever adds less to the width and height.
RSize RControl::GetClientControlSize(RSize wanted, RLayoutSizes sizes) const {
    const RSize own =
        sizes == RLayoutSizes::Minimal ? clientControl->geometry.minimalSize : clientControl->GetSize();
    if (!clientControl->isPlastic) return wanted.Union(own);

    const RSize least = wanted.Union(clientControl->geometry.minimalSize);
    const RSize wider =
        wanted.Union({clientControl->ComputePlasticOuterSize(RAxis::Horizontal, least.height), least.height});
    const RSize higher =
        wanted.Union({least.width, clientControl->ComputePlasticOuterSize(RAxis::Vertical, least.width)});
    return wider.width + wider.height < higher.width + higher.height ? wider : higher;
}

// Returns the size that this control needs if everything in it has its current size, or its minimal size.
RSize RControl::ComputeNeededSize(RLayoutSizes sizes) {
    RLayoutNeeds needs;
    needs.least = GetScaledMinimalClientSize();
    for (const auto& own : layouts)
        own->AddNeeds(needs, sizes);
    needs.wanted = needs.wanted.Union(needs.least);

    bool isFilled = false;
    if (clientControl && clientControl->isVisible) {
        isFilled = true;
        needs.wanted = GetClientControlSize(needs.wanted, sizes);
        const RPoint border = clientControl->GetScaledLayoutMargin();
        needs.wanted.width += 2 * border.x;
        needs.wanted.height += 2 * border.y;
    }
    if (sizing.countsChildren)
        for (const RControl* const child : children) {
            if (!child->isVisible || child->geometry.isLaidOut || child->isOverlay) continue;
            isFilled = true;
            const RSize childSize = child->GetSize();
            needs.wanted = needs.wanted.Union(
                {child->positionInParent.x + childSize.width, child->positionInParent.y + childSize.height});
        }
    if (!isFilled) {
        needs.taken.width -= needs.spare.width;
        needs.taken.height -= needs.spare.height;
    }
    if (sizing.isScreenShaped)
        needs.wanted = needs.wanted.Union(ComputeScreenShape(needs.wanted.width));
    else
        needs.wanted = needs.wanted.Union(sizes == RLayoutSizes::Minimal ? GetMinimalContentSize()
                                                                         : GetPreferredContentSize());

    const RSize client = {needs.taken.width + needs.wanted.width, needs.taken.height + needs.wanted.height};
    RStyle& style = GetStyle();
    const RSize outer = style.GetOuterSize(*this, client.Union(style.GetMinimalClientSize(*this)));
    return {std::max(outer.width, style.MeasureCaptionWidth(*this)), outer.height};
}

// Returns the size at which the content of a plastic control has the proportions of the screen.
RSize RControl::ComputeScreenShape(int32_t least) {
    const RRect screen = itsWindow.GetWorkArea();
    const double proportion = sizing.shape * screen.Width() / std::max(screen.Height(), 1);
    int32_t tooNarrow = std::max(least, GetMinimalContentSize().width) - 1;
    int32_t wideEnough = std::max(screen.Width(), tooNarrow + 1);
    while (wideEnough - tooNarrow > 1) {
        const int32_t width = tooNarrow + (wideEnough - tooNarrow) / 2;
        const bool isWide = width >= proportion * ComputePlasticSize(RAxis::Vertical, width);
        (isWide ? wideEnough : tooNarrow) = width;
    }
    const int32_t height = ComputePlasticSize(RAxis::Vertical, wideEnough);
    return {ComputePlasticSize(RAxis::Horizontal, height), height};
}

void RControl::UpdateMinimalSize() {
    const RSize before = geometry.size;
    FitMinimalSize();
    SetSize(std::exchange(geometry.size, before));
}

void RControl::AdaptSize() {
    const RSize before = geometry.size;
    FitPreferredSize();
    SetSize(std::exchange(geometry.size, before));
}

void RControl::FitToContents() {
    FitPreferredSize();
    TakeDefaultSize();
    FitMinimalSize();
}

RSize RControl::GetPossibleSize(RSize wanted) {
    return parentControl ? wanted : itsWindow.view.LimitToScreen(wanted);
}

void RControl::FitMinimalSize() {
    for (RControl* const child : children)
        child->FitMinimalSize();
    if (!sizing.keepsMinimal) geometry.minimalSize = ComputeNeededSize(RLayoutSizes::Minimal);
    if (sizing.setsRatio) layoutRatio = {geometry.minimalSize.width, geometry.minimalSize.height};
    if (!sizing.growsToMinimal || isOverlay) return;

    const RSize least = GetPossibleSize(geometry.minimalSize);
    geometry.size = sizing.isMinimal ? least : geometry.size.Union(least);
    if (parentControl) return;
    const RStretch stretch = GetStretch();
    if (!stretch.horizontal) geometry.size.width = least.width;
    if (!stretch.vertical) geometry.size.height = least.height;
}

void RControl::FitPreferredSize() {
    for (RControl* const child : children)
        child->FitPreferredSize();
    if (!sizing.growsToPreferred) return;
    geometry.minimalSize = ComputeNeededSize(RLayoutSizes::Current);
    geometry.size = geometry.size.Union(GetPossibleSize(geometry.minimalSize));
}

void RControl::TakeDefaultSize() {
    if (geometry.isLaidOut && sizing.growsToMinimal) geometry.size = GetStyle().GetDefaultSize(*this);
    for (RControl* const child : children)
        child->TakeDefaultSize();
}

RStretch RControl::GetStretch() const {
    RStretch stretch;
    if (clientControl && clientControl->isVisible) stretch = clientControl->GetStretch();
    for (const auto& own : layouts)
        stretch = stretch | own->GetStretch();
    return stretch;
}

// --- Places ----------------------------------------------------------------------------------------------

RRect RControl::GetRectInParent() const noexcept {
    RPoint corner = positionInParent;
    if (!isOverlay && !(geometry.isLaidOut && ignoresScrolling)) corner = corner + scrollOffset;
    if (!isOverlay && !geometry.isLaidOut && parentControl)
        corner = corner + parentControl->geometry.client.Corner();
    return RRect::FromCorner(corner, GetSize());
}

void RControl::UpdateGeometry() {
    RStyle& style = GetStyle();
    style.UpdateControl(*this);
    const RRect captionArea = style.GetCaptionArea(*this);
    if (captionBar || !captionArea.IsEmpty()) GetCaptionBar().Follow(captionArea);
    if (isCollapsed) geometry.collapsedHeight = style.GetCollapsedHeight(*this);

    const RRect whole = RRect::FromCorner({}, GetSize());
    geometry.visible = whole;
    geometry.inWindow = {};
    if (parentControl) {
        const RRect rect = GetRectInParent();
        geometry.inWindow = parentControl->geometry.inWindow + rect.Corner();
        RRect visible = rect.Intersection(parentControl->geometry.visible);
        if (!isOverlay) visible = visible.Intersection(parentControl->geometry.fullClient);
        if (!isOverlay && !geometry.isLaidOut) visible = visible.Intersection(parentControl->geometry.client);
        geometry.visible = visible.Moved(RPoint() - rect.Corner());
    }
    PlaceChildren();
}

void RControl::PlaceChildren() {
    const RStyle& style = GetStyle();
    geometry.frame = style.GetFrameRect(*this, false);
    geometry.client = style.GetFrameRect(*this, true);
    AdjustRects(geometry.frame, geometry.client);
    geometry.fullClient = geometry.client;
    for (RControl* const child : children)
        if (child->isCollapsed) child->geometry.collapsedHeight = style.GetCollapsedHeight(*child);

    for (const auto& own : layouts)
        geometry.client = own->Arrange(geometry.client);
    if (!layouts.empty()) geometry.frame = geometry.frame.Intersection(geometry.client);
    if (clientControl) RLayout::Place(*clientControl, geometry.client);
}

void RControl::UpdateGeometryRecursive() {
    UpdateGeometry();
    // By index, because UpdateGeometry may have created another child: the caption bar.
    for (size_t index = 0; index < children.size(); ++index)
        if (children[index]->isVisible) children[index]->UpdateGeometryRecursive();
}

void RControl::LayOut() {
    if (!itsWindow.CanUpdate()) return;
    const RRect before = geometry.visible.Moved(geometry.inWindow);
    UpdateGeometryRecursive();
    Invalidate();
    // The parent is visible now where the control was before.
    if (parentControl && before != geometry.visible.Moved(geometry.inWindow))
        parentControl->InvalidateRect(before.Moved(RPoint() - parentControl->geometry.inWindow));
}

void RControl::Update() {
    if (!itsWindow.CanUpdate()) return;
    if (!parentControl) return itsWindow.Realise();
    if (isVisible) LayOut();
}
