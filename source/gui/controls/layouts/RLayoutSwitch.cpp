#include "gui/controls/layouts/RLayoutSwitch.h"

#include "gui/controls/RWindow.h"

RControl* RLayoutSwitch::FindVisible() const {
    const auto visible = std::find_if(controls.begin(), controls.end(),
                                      [](const RControl* control) { return control->IsVisible(); });
    return visible == controls.end() ? nullptr : *visible;
}

void RLayoutSwitch::AddControl(RControl& control) {
    if (FindVisible()) control.SetVisible(false);
    RLayout::AddControl(control);
}

// When a page is hidden, it loses the focus, and handlers of that event may delete any control.
void RLayoutSwitch::SelectControl(RControl* selected, bool updateOwner) {
    const RControlPointer alive(&owner);
    const std::vector<RControlPointer<>> pages(controls.begin(), controls.end());
    {
        const RWindowUpdateSuspender suspender(owner.GetWindow());
        for (const RControlPointer<>& page : pages)
            if (page) page->SetVisible(page.Get() == selected);
    }
    if (alive && updateOwner && !pages.empty()) alive->Update();
}

RRect RLayoutSwitch::Arrange(const RRect& area) {
    RControl* const visible = FindVisible();
    if (!visible) return area;

    RControl& control = *visible;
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
    needs.Require(largest);
}

RStretch RLayoutSwitch::GetStretch() const {
    RStretch stretch;
    for (const RControl* const control : controls)
        stretch = stretch | control->GetStretch();
    return stretch;
}
