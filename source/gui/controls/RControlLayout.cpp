#include <algorithm>

#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/buttons/RCaptionBar.h"

// Computes the sizes and positions of controls.

// --- Layouts ---------------------------------------------------------------------------------------------

void RControl::SetLayout(RLayout* newLayout) noexcept {
    parentLayout = newLayout;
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

int32_t RControl::ComputePlasticSize(RAxis axis, int32_t crossSize) {
    RLayoutNeeds needs;
    RAlong(RCrossAxis(axis), needs.minimum) = crossSize;
    for (const auto& layout : layouts)
        layout->AddNeeds(needs, RLayoutSizes::Minimal);
    return RAlong(axis, needs.taken) + RAlong(axis, needs.required) - RAlong(axis, needs.trailingSpace);
}

int32_t RControl::ComputePlasticOuterSize(RAxis axis, int32_t crossSize) {
    const RStyle& style = GetStyle();
    const int32_t clientCrossSize = style.ClientFromOuterSize(*this, RCrossAxis(axis), crossSize);
    return style.OuterFromClientSize(*this, axis, ComputePlasticSize(axis, clientCrossSize));
}

// A plastic client control gets wider or higher, whichever adds less to the width and height.
RSize RControl::GetClientControlSize(RSize required, RLayoutSizes sizes) const {
    const RSize size =
        sizes == RLayoutSizes::Minimal ? clientControl->geometry.minimalSize : clientControl->GetSize();
    if (!clientControl->isPlastic) return required.Union(size);

    const RSize minimum = required.Union(clientControl->geometry.minimalSize);
    const RSize wider = required.Union(
        {clientControl->ComputePlasticOuterSize(RAxis::Horizontal, minimum.height), minimum.height});
    const RSize higher = required.Union(
        {minimum.width, clientControl->ComputePlasticOuterSize(RAxis::Vertical, minimum.width)});
    return wider.width + wider.height < higher.width + higher.height ? wider : higher;
}

// Returns the size that this control needs if everything in it has its current size, or its minimal size.
RSize RControl::ComputeNeededSize(RLayoutSizes sizes) {
    RLayoutNeeds needs;
    needs.minimum = GetScaledMinimalClientSize();
    for (const auto& layout : layouts)
        layout->AddNeeds(needs, sizes);
    needs.required = needs.required.Union(needs.minimum);

    bool isFilled = false;
    if (clientControl && clientControl->isVisible) {
        isFilled = true;
        needs.required = GetClientControlSize(needs.required, sizes);
        const RPoint border = clientControl->GetScaledLayoutMargin();
        needs.required.width += 2 * border.x;
        needs.required.height += 2 * border.y;
    }
    if (sizing.countsChildren)
        for (const RControl* const child : children) {
            if (!child->isVisible || child->geometry.isLaidOut || child->isOverlay) continue;
            isFilled = true;
            const RSize childSize = child->GetSize();
            needs.required = needs.required.Union(
                {child->positionInParent.x + childSize.width, child->positionInParent.y + childSize.height});
        }
    const RSize content =
        sizes == RLayoutSizes::Minimal ? GetMinimalContentSize() : GetPreferredContentSize();
    if (!isFilled && content.IsEmpty()) {
        needs.taken.width -= needs.trailingSpace.width;
        needs.taken.height -= needs.trailingSpace.height;
    }
    if (sizing.isScreenShaped)
        needs.required = needs.required.Union(ComputeScreenShape(needs.required.width));
    else
        needs.required = needs.required.Union(content);

    const RSize client = {needs.taken.width + needs.required.width,
                          needs.taken.height + needs.required.height};
    RStyle& style = GetStyle();
    const RSize outer = style.GetOuterSize(*this, client.Union(style.GetMinimalClientSize(*this)));
    return {std::max(outer.width, style.MeasureCaptionWidth(*this)), outer.height};
}

// Returns the size at which the content of a plastic control has the proportions of the screen.
RSize RControl::ComputeScreenShape(int32_t minimalWidth) {
    const RRect screen = rootWindow.GetWorkArea();
    const double proportion = sizing.shape * screen.Width() / std::max(screen.Height(), 1);
    int32_t tooNarrow = std::max(minimalWidth, GetMinimalContentSize().width) - 1;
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

RSize RControl::GetPossibleSize(RSize required) {
    return parentControl ? required : rootWindow.view.LimitToScreen(required);
}

void RControl::FitMinimalSize() {
    for (RControl* const child : children)
        child->FitMinimalSize();
    if (!sizing.keepsMinimal) geometry.minimalSize = ComputeNeededSize(RLayoutSizes::Minimal);
    if (sizing.setsRatio) layoutRatio = {geometry.minimalSize.width, geometry.minimalSize.height};
    if (!sizing.growsToMinimal || isOverlay) return;

    const RSize minimum = GetPossibleSize(geometry.minimalSize);
    geometry.size = sizing.isMinimal ? minimum : geometry.size.Union(minimum);
    if (parentControl) return;
    const RStretch stretch = GetStretch();
    if (!stretch.horizontal) geometry.size.width = minimum.width;
    if (!stretch.vertical) geometry.size.height = minimum.height;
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
    for (const auto& layout : layouts)
        stretch = stretch | layout->GetStretch();
    return stretch;
}

// --- Places ----------------------------------------------------------------------------------------------

RRect RControl::GetRectInParent() const noexcept {
    RPoint corner = positionInParent;
    if (!isOverlay) corner = corner + scrollOffset;
    if (!isOverlay && !geometry.isLaidOut && parentControl)
        corner = corner + parentControl->geometry.client.Corner();
    return RRect::FromCorner(corner, GetSize());
}

void RControl::UpdateGeometry() {
    RStyle& style = GetStyle();
    style.UpdateControl(*this);
    const RRect captionArea = style.GetCaptionArea(*this);
    if (captionBar || !captionArea.IsEmpty()) GetCaptionBar().SetArea(captionArea);
    if (isCollapsed) geometry.collapsedHeight = style.GetCollapsedHeight(*this);

    const RRect whole = RRect::FromCorner({}, GetSize());
    geometry.visible = whole;
    geometry.windowPosition = {};
    if (parentControl) {
        const RRect rect = GetRectInParent();
        geometry.windowPosition = parentControl->geometry.windowPosition + rect.Corner();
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

    for (const auto& layout : layouts)
        geometry.client = layout->Arrange(geometry.client);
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
    if (!rootWindow.CanUpdate()) return;
    const RRect before = geometry.visible.Moved(geometry.windowPosition);
    UpdateGeometryRecursive();
    Invalidate();
    // The parent is visible now where the control was before.
    if (parentControl && before != geometry.visible.Moved(geometry.windowPosition))
        parentControl->InvalidateRect(before.Moved(RPoint() - parentControl->geometry.windowPosition));
}

void RControl::Update() {
    if (!rootWindow.CanUpdate()) return;
    if (!parentControl) return rootWindow.Realise();
    if (isVisible) LayOut();
}
