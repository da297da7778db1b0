#include "gui/controls/displays/RColorBox.h"

#include "gui/raster/RColorFunctions.h"

RColorBox::RColorBox(RControl& newParent, const RString& newName, RContentDataRef newContent,
                     bool shouldStretch)
    : RStatic(newParent, newName, std::move(newContent), shouldStretch) {
    SetControlType(RControlType::NoBackground);
}

RSize RColorBox::GetMinimalContentSize() {
    return GetContent().IsEmpty() ? RSize{1, 1} : RStatic::GetMinimalContentSize();
}

void RColorBox::PaintContent(RDrawer& drawer) {
    const RRect field = GetRect().Shrunk({inset, inset});
    const RColor plain = ownColor.value_or(drawer.GetColor(color));
    const RColor shown = RMultiplyAlpha(RMultiplyAlpha(plain, alpha), drawer.GetStateAlpha());
    if (cornerRadius > 0)
        drawer.FillRoundRectangle(field, cornerRadius, shown, RColorOp::Alphablend);
    else
        drawer.FillRectangle(field, shown, RColorOp::Alphablend);
    RStatic::PaintContent(drawer);
}
