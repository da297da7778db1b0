#include "gui/controls/displays/RPanelGradient.h"

#include "values/RRounding.h"

RPanelGradient::RPanelGradient(RControl& newParent, const RString& newName, RContentDataRef newContent)
    : RStatic(newParent, newName, std::move(newContent), true) {
    SetControlType(RControlType::NoBackground);
}

namespace {

RColor Find(const RPanelGradient::Shade& shade, const RDrawer& drawer) {
    if (shade.ownColor) return *shade.ownColor;
    const RColor plain = drawer.GetColor(shade.color);
    const auto scale = [&](uint8_t channel) { return RNarrow<uint8_t>(channel * shade.brightness); };
    return {scale(plain.blue), scale(plain.green), scale(plain.red), plain.alpha};
}

RColor FindOpaque(const RPanelGradient::Shade& shade, const RDrawer& drawer) {
    RColor color = Find(shade, drawer);
    color.alpha = 255;
    return color;
}

enum class End { First, Last };

// Draws a line at an edge of the area, and takes its row or column off the area.
void CutLine(RDrawer& drawer, RRect& area, const std::optional<RPanelGradient::Shade>& line, RAxis axis,
             End end) {
    if (!line) return;
    RRect edge = area;
    if (end == End::First)
        REnd(axis, edge) = RBegin(axis, area)++;
    else
        RBegin(axis, edge) = REnd(axis, area)--;
    drawer.FillRectangle(edge, Find(*line, drawer), RColorOp::Alphablend);
}

}  // namespace

void RPanelGradient::PaintContent(RDrawer& drawer) {
    RRect area = GetClientRect();
    CutLine(drawer, area, leftLine, RAxis::Horizontal, End::First);
    CutLine(drawer, area, topLine, RAxis::Vertical, End::First);
    CutLine(drawer, area, rightLine, RAxis::Horizontal, End::Last);
    CutLine(drawer, area, bottomLine, RAxis::Vertical, End::Last);
    drawer.FillRectangleGradient(area, FindOpaque(top, drawer), FindOpaque(bottom, drawer),
                                 RGradientDirection::TopToBottom, RColorOp::Alphablend);
    RStatic::PaintContent(drawer);
}

// The event is passed on, so that the window can be dragged by the panel.
bool RPanelGradient::OnEvent(const RSystemEvent& event) {
    if (event.type == RSystemEvent::LeftDown) PostChangeEvent();
    return RStatic::OnEvent(event);
}

RStdCursor RPanelGradient::GetCursor(RPoint point) {
    return isPassive ? RStatic::GetCursor(point) : RStdCursor::Link;
}
