#include "gui/controls/splitters/RSplitter.h"

#include "gui/controls/RStyle.h"
#include "streams/xml/RXMLItem.h"

RSplitter::RSplitter(RControl& newParent, const RString& newName, bool hasFrame)
    : RPanel(newParent, newName, hasFrame) {
    if (!hasFrame) SetControlType(RControlType::NoBackground);
    isPassive = false;
    highlightsHover = true;
}

void RSplitter::SetGridSize(int32_t columnCount, int32_t rowCount) {
    OnPressCancelled();
    panes.SetGridSize(columnCount, rowCount);
    Update();
}

void RSplitter::SetPaneControl(RPoint pane, RControl* control) {
    panes.SetControl(pane, control);
    Update();
}

RSize RSplitter::Measure(RLayoutSizes sizes) {
    RLayoutNeeds needs;
    panes.AddNeeds(needs, sizes);
    return needs.required;
}

void RSplitter::UpdateGeometry() {
    RPanel::UpdateGeometry();
    panes.Arrange(GetClientRect());
}

void RSplitter::PaintContent(RDrawer& drawer) {
    for (const RAxis axis : RLayoutPanes::bothAxes)
        for (int32_t index = 0; index < panes.GetDividerCount(axis); ++index)
            GetStyle().PaintSplitter(*this, drawer, panes.GetDivider(axis, index), RCrossAxis(axis),
                                     index == RAlong(axis, dragged));
}

// --- Drags -----------------------------------------------------------------------------------------------

bool RSplitter::OnEvent(const RSystemEvent& event) {
    const RPoint point = ToControl(event);
    switch (event.type) {
        case RSystemEvent::LeftDown:
            BeginDrag(point);
            return true;
        case RSystemEvent::LeftUp:
            OnPressCancelled();
            return true;
        case RSystemEvent::MouseMove:
            ContinueDrag(point);
            return true;
        default:
            return RPanel::OnEvent(event);
    }
}

void RSplitter::BeginDrag(RPoint point) {
    dragged = panes.HitTestDivider(point);
    for (const RAxis axis : RLayoutPanes::bothAxes)
        if (const int32_t index = RAlong(axis, dragged); index >= 0)
            RAlong(axis, dragOffset) =
                RAlong(axis, point) - RAlong(axis, panes.GetDivider(axis, index).Corner());
    if (IsDragging()) Invalidate();
}

void RSplitter::ContinueDrag(RPoint point) {
    if (!IsDragging()) return;
    for (const RAxis axis : RLayoutPanes::bothAxes)
        if (const int32_t index = RAlong(axis, dragged); index >= 0)
            panes.MoveDivider(axis, index, RAlong(axis, point - dragOffset));
    Update();
}

void RSplitter::OnPressCancelled() {
    if (IsDragging()) Invalidate();
    dragged = noDivider;
}

RStdCursor RSplitter::GetCursor(RPoint point) {
    const RPoint divider = IsDragging() ? dragged : panes.HitTestDivider(point);
    if (divider == noDivider) return RPanel::GetCursor(point);
    if (divider.x < 0) return RStdCursor::ArrowUpDown;
    return divider.y < 0 ? RStdCursor::ArrowLeftRight : RStdCursor::Size;
}

// --- Saved state -----------------------------------------------------------------------------------------

namespace {

RString MakeWeightName(RAxis axis, int32_t index) {
    return (axis == RAxis::Horizontal ? RString("columns") : RString("row")) + RString::FromInteger(index);
}

}  // namespace

bool RSplitter::SaveState(RXMLItem& item) const {
    RPanel::SaveState(item);
    for (const RAxis axis : RLayoutPanes::bothAxes)
        for (int32_t index = 0; index < panes.GetCount(axis); ++index)
            item.SetAttributeDouble(MakeWeightName(axis, index), panes.GetWeight(axis, index));
    return true;
}

void RSplitter::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RPanel::LoadState(item);
    if (!self) return;
    for (const RAxis axis : RLayoutPanes::bothAxes)
        for (int32_t index = 0; index < panes.GetCount(axis); ++index)
            if (const RString* const weight = item.FindAttribute(MakeWeightName(axis, index)))
                panes.SetWeight(axis, index, weight->ToDouble());
    Update();
}
