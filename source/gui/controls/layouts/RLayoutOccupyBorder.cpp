#include "gui/controls/layouts/RLayoutOccupyBorder.h"

#include "foundation/RThrow.h"
#include "gui/controls/RControl.h"
#include "gui/controls/RStyle.h"

void RLayoutOccupyBorder::AddControl(RControl&) {
    RThrowNotImplemented("add control to occupy-space layout");
}

RRect RLayoutOccupyBorder::Arrange(const RRect& area) {
    const RStyle& style = owner.GetStyle();
    const RPoint corner{area.left + style.ScaleX(left), area.top + style.ScaleY(top)};
    return {corner.x, corner.y, std::max(corner.x, area.right - style.ScaleX(right)),
            std::max(corner.y, area.bottom - style.ScaleY(bottom))};
}

void RLayoutOccupyBorder::AddNeeds(RLayoutNeeds& needs, RLayoutSizes) {
    const RStyle& style = owner.GetStyle();
    needs.AddStrip(RAxis::Horizontal, style.ScaleX(left) + style.ScaleX(right), 0);
    needs.AddStrip(RAxis::Vertical, style.ScaleY(top) + style.ScaleY(bottom), 0);
}
