#include "gui/controls/layouts/RLayoutSwitch.h"

#include "foundation/RException.h"
#include "foundation/RFormatter.h"
#include "foundation/RTranslate.h"
#include "gui/controls/RWindow.h"

void RLayoutSwitch::SelectControl(RControl* selected, bool updateOwner) {
    {
        const RWindowUpdateSuspender suspender(owner.GetWindow());
        for (RControl* const control : controls)
            control->SetVisible(control == selected);
    }
    if (updateOwner && !controls.empty()) owner.Update();
}

RRect RLayoutSwitch::Arrange(const RRect& area) {
    const auto shown = std::find_if(controls.begin(), controls.end(),
                                    [](const RControl* control) { return control->IsVisible(); });
    if (shown == controls.end()) return area;

    RControl& control = **shown;
    RRect cell = area;
    RRect rest = area;
    bool isFilled = true;
    for (const RAxis axis : {RAxis::Horizontal, RAxis::Vertical}) {
        if (RAlong(axis, control.layoutRatio) > 0) continue;
        isFilled = false;
        const int32_t end = REnd(axis, rest);
        REnd(axis, cell) = std::min(end, RBegin(axis, cell) + RAlong(axis, control.GetSize()) - 1);
        RBegin(axis, rest) = std::min(end, REnd(axis, cell) + GetSpace());
    }
    Place(control, cell);
    return isFilled ? RRect() : rest;
}

void RLayoutSwitch::AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) {
    RSize largest;
    for (const RControl* const control : controls)
        largest.height = std::max(largest.height, GetExtent(*control, RAxis::Vertical, sizes));
    for (RControl* const control : controls)
        largest.width = std::max(largest.width, control->isPlastic
                                                    ? FitPlastic(*control, RAxis::Horizontal, largest.height)
                                                    : GetExtent(*control, RAxis::Horizontal, sizes));
    needs.Want(largest);
}

RStretch RLayoutSwitch::GetStretch() const {
    RStretch stretch;
    for (const RControl* const control : controls)
        stretch = stretch | control->GetStretch();
    return stretch;
}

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
