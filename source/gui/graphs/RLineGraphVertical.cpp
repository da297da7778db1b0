#include "gui/graphs/RLineGraphVertical.h"

#include "gui/controls/RStyle.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/raster/RColorFunctions.h"

RGraphHandle RLineModel::Find(const RGraphPoint& mouse) {
    return value && mouse.GetDistance(value->GetRelative(), mouse.y) < 4 ? RGraphHandle{1} : RGraphHandle();
}

RGraphHandle RLineModel::Move(const RGraphHandle& handle, const RGraphPoint&, const RGraphPoint& to) {
    if (!value) return {};
    isChanged |= value->SetRelative(std::clamp(to.x, 0.0, 1.0));
    return handle;
}

RLineGraphVertical::RLineGraphVertical(RControl& newParent, const RString& newName,
                                       std::shared_ptr<RValue> value)
    : RGraph(newParent, newName, &model) {
    model.value = std::move(value);
    describesOnlyDragged = true;
}

int32_t RLineGraphVertical::FindColumn() const {
    return editor.x.ToWholePixel(model.value ? model.value->GetRelative() : -1);
}

void RLineGraphVertical::UpdateGeometry() {
    RGraph::UpdateGeometry();
    column = FindColumn();
}

void RLineGraphVertical::InvalidateChanges() {
    const int32_t before = std::exchange(column, FindColumn());
    if (before == column) return;
    const auto [left, right] = std::minmax({before, column});
    const int32_t width = GetStyle().ScaleX(1);
    InvalidateInEditor({left - width, editor.GetPlot().top, right + 2 * width - 1, editor.GetPlot().bottom});
}

void RLineGraphVertical::PaintGraph(RDrawer& drawer) {
    const RRect plot = editor.GetPlot();
    if (!model.value || column < plot.left || column > plot.right) return;
    const RColor ink = RMultiplyAlpha(GetGraphColor(drawer), 200);
    const int32_t width = drawer.ScaleX(1);
    const auto paint = [&](int32_t x, RColor fillColor) {
        drawer.FillRectangle({x, plot.top, x + width - 1, plot.bottom}, fillColor, RColorOp::Alphablend);
    };
    paint(column, ink);
    if (!isBold) return;
    paint(column - width, RMultiplyAlpha(ink, 128));
    paint(column + width, RMultiplyAlpha(ink, 128));
}
