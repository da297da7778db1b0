#include "gui/controls/layouts/RLayoutOccupyBorder.h"

#include "foundation/RException.h"
#include "foundation/RFormatter.h"
#include "foundation/RTranslate.h"

void RLayoutOccupyBorder::AddControl(RControl&) {
    throw RException(RFormat(RTranslate("Service \"{0}\" is not implemented."),
                             RString("add control to occupy-space layout")),
                     RException::NotImplemented);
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
