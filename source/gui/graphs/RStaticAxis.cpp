#include "gui/graphs/RStaticAxis.h"

#include "gui/controls/RStyle.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/raster/fonts/RTextLayout.h"

RStaticAxis::RStaticAxis(RControl& newParent, const RString& newName, RGraphAxis newAxis)
    : RControl(newParent, newName), axis(std::move(newAxis)) {
    SetControlType(RControlType::Static);
    SetFont(RStdFont::Small);
    isTabStop = false;
    isPassive = true;
    minimalClientSize = {12, 12};
}

void RStaticAxis::UpdateGeometry() {
    RControl::UpdateGeometry();
    const RRect& area = GetClientRect();
    const bool isUpright = IsUpright();
    axis.firstPixel = isUpright ? area.bottom : area.left;
    axis.lastPixel = isUpright ? area.top : area.right;
    RFont& font = GetStyle().GetFont(GetFont());
    const auto measure = [&](const RString& text) {
        return isUpright ? font.GetLineHeight() : font.GetTextWidth(text);
    };
    const RStyle& style = GetStyle();
    axis.LayOut(measure, style.ScaleX(10), isUpright ? style.ScaleY(30) : style.ScaleX(60));
}

void RStaticAxis::PaintContent(RDrawer& drawer) {
    const RRect& area = GetClientRect();
    const RColor ink = drawer.GetColor(RStdColor::Shape);
    const int32_t tick = drawer.ScaleX(2) - 1;
    for (const auto& [mark, pixel, textStart] : axis.lines) {
        if (mark.text.IsEmpty()) continue;
        RRect line{pixel, isRightOrBelow ? area.top : area.bottom - tick, pixel,
                   isRightOrBelow ? area.top + tick : area.bottom};
        RRect text{textStart, area.top, textStart, area.bottom};
        uint8_t flags = RTextFlags::SingleLine | RTextFlags::Middle;
        if (IsUpright()) {
            line = {isRightOrBelow ? area.left : area.right - tick, pixel,
                    isRightOrBelow ? area.left + tick : area.right, pixel};
            text = {area.left, textStart, area.right, textStart};
            flags = RTextFlags::SingleLine | (isRightOrBelow ? 0 : RTextFlags::Right);
        }
        if (hasTicks) drawer.FillRectangle(line, RMultiplyAlpha(ink, 128), RColorOp::Alphablend);
        drawer.AlignedTextOut(drawer.GetFont(), text, mark.text, flags, drawer.GetColor(RStdColor::Text),
                              RColorOp::Alphablend);
    }
}
