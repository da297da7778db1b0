#include "gui/graphs/RVector2DEditor.h"

#include <cmath>

#include "gui/controls/RControlUsage.h"
#include "gui/controls/RStyle.h"
#include "gui/graphs/RPaintCurve.h"
#include "gui/raster/RColorFunctions.h"
#include "values/RStoreContext.h"

RVector2DEditor::RVector2DEditor(RControl& newParent, const RString& newName) : RControl(newParent, newName) {
    minimalClientSize = {64, 64};
}

void RVector2DEditor::SetValue(RPointF newValue) {
    const double length = std::hypot(newValue.x, newValue.y);
    if (!std::isfinite(length)) return;
    if (length > 0) newValue = {newValue.x / length, newValue.y / length};
    if (std::exchange(*vector, newValue) != newValue) Invalidate();
}

void RVector2DEditor::Bind(RPointF* newVector) {
    vector = newVector ? newVector : &ownVector;
    SetValue(*vector);
    Invalidate();
}

const RControlUsage* RVector2DEditor::GetUsage() const {
    static constexpr RControlUsage::Action actions[] = {
        {"<control>Click/drag using left mouse button</control> to set the vector direction."}};
    static constexpr RControlUsage usage{
        "Vector editor", "Vector editor is a simple control used to specify a 2D vector.", actions};
    return &usage;
}

bool RVector2DEditor::OnEvent(const RSystemEvent& event) {
    const bool isPress = event.type == RSystemEvent::LeftDown;
    if (!isPress && event.type != RSystemEvent::MouseMove) return RControl::OnEvent(event);
    if (!IsPressed()) return true;
    const RPoint offset = ToControl(event) - GetClientRect().Center();
    const RPointF before = *vector;
    SetValue({static_cast<double>(offset.x), static_cast<double>(isUpwards ? -offset.y : offset.y)});
    if (*vector != before) PostChangeEvent();
    return true;
}

void RVector2DEditor::PaintContent(RDrawer& drawer) {
    const RRect& area = GetClientRect();
    const RPoint center = area.Center();
    const int32_t radius = (std::min(area.Width(), area.Height()) - 1) / 2;
    const RColor ink = drawer.GetColor(RStdColor::Shape), dim = RMultiplyAlpha(ink, 120);
    drawer.FillCircle(center, drawer.ScaleX(3), dim, RColorOp::Alphablend);
    drawer.Circle(center, radius, dim, RColorOp::Alphablend);
    const double down = isUpwards ? -vector->y : vector->y;
    const RPointF line[] = {{static_cast<double>(center.x), static_cast<double>(center.y)},
                            {center.x + radius * vector->x, center.y + radius * down}};
    RPaintStroke(drawer, RGetLineWidth(GetStyle()), line, ink);
}

bool RVector2DEditor::SaveState(RXMLItem& item) const {
    RControl::SaveState(item);
    RPointF value = *vector;
    const RStoreContext context = RStoreContext::Save(item);
    context.Store("x", value.x);
    context.Store("y", value.y);
    return true;
}

void RVector2DEditor::LoadState(const RXMLItem& item) {
    RControl::LoadState(item);
    RPointF value = *vector;
    if (const RString* const text = item.FindAttribute("x")) RFromStoredText(*text, value.x);
    if (const RString* const text = item.FindAttribute("y")) RFromStoredText(*text, value.y);
    SetValue(value);
}
