#include "gui/controls/layouts/RLayoutOccupyBorder.h"

#include "foundation/RThrow.h"

void RLayoutOccupyBorder::AddControl(RControl&) {
    RThrowNotImplemented("add control to occupy-space layout");
}

RRect RLayoutOccupyBorder::Arrange(const RRect& area) {
    const RPoint corner{area.left + left, area.top + top};
    return {corner.x, corner.y, std::max(corner.x, area.right - right),
            std::max(corner.y, area.bottom - bottom)};
}

void RLayoutOccupyBorder::AddNeeds(RLayoutNeeds& needs, RLayoutSizes) {
    needs.TakeStrip(RAxis::Horizontal, left + right, 0);
    needs.TakeStrip(RAxis::Vertical, top + bottom, 0);
}
