#include "gui/controls/scrolling/RZoomer.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "streams/xml/RXMLItem.h"
#include "values/RRounding.h"

namespace {

constexpr int32_t scrollUnits = 1 << 30;  // for the whole range

}  // namespace

RZoomer::RZoomer(RControl& newParent, const RString& newName, RAxis orientation, Limits newLimits,
                 Buttons buttons)
    : RControl(newParent, newName),
      limits(newLimits),
      position(newLimits.minimum),
      page(newLimits.maximum - newLimits.minimum),
      scrollBar(*this, "ScrollBar", orientation) {
    SetControlType(RControlType::Empty);
    isTabStop = savesStateOfChildren = false;
    layoutRatio = scrollBar.layoutRatio;
    SetClientControl(&scrollBar);
    scrollBar.onChange.Connect(this, &RZoomer::OnScroll);
    if (buttons.zoomDefault) zoomDefault = AddButton("ZoomDefault", RStdIcon::ZoomDefault, &RZoomer::ShowAll);
    if (buttons.zoomOut) zoomOut = AddButton("ZoomOut", RStdIcon::ZoomOut, &RZoomer::ZoomOut);
    if (buttons.zoomIn) zoomIn = AddButton("ZoomIn", RStdIcon::ZoomIn, &RZoomer::ZoomIn);
    SetView(position, page);
}

RButton* RZoomer::AddButton(const RString& buttonName, RStdIcon icon, void (RZoomer::*handler)()) {
    const bool isHorizontal = scrollBar.GetOrientation() == RAxis::Horizontal;
    auto& button = Add<RButton>(buttonName, RContentDataRef({.image = icon, .isImageMask = true}));
    button.SetControlType(RControlType::NoBackground);
    button.usesParentHelp = true;
    button.layoutRatio = {0, 0};
    button.onClick.Connect(this, handler);
    AddLayout<RLayoutSide>(isHorizontal ? RLayoutSide::Right : RLayoutSide::Bottom).AddControl(button);
    return &button;
}

RStretch RZoomer::GetStretch() const {
    const bool isHorizontal = scrollBar.GetOrientation() == RAxis::Horizontal;
    return {isHorizontal, !isHorizontal};
}

double RZoomer::LimitPage(double requested) const {
    return std::max(limits.smallestPage, std::min(requested, limits.maximum - limits.minimum));
}

void RZoomer::SetView(double newPosition, double newPage) {
    if (!std::isfinite(newPosition) || !std::isfinite(newPage)) return;
    const double range = limits.maximum - limits.minimum;
    page = LimitPage(newPage);
    position = std::max(limits.minimum, std::min(newPosition, limits.maximum - page));

    const double unitsPerValue = range > 0 ? scrollUnits / range : 0;
    const auto toUnits = [&](double length) {
        return RNarrow<int32_t>(RRoundHalfUp(length * unitsPerValue));
    };
    constexpr double stepOfPage = 0.15;
    scrollBar.SetRange({.maximum = scrollUnits - 1,
                        .page = range > 0 ? std::max(toUnits(page), 1) : scrollUnits,
                        .step = std::max(toUnits(page * stepOfPage), 1),
                        .position = toUnits(position - limits.minimum)});
    if (zoomIn) zoomIn->SetEnabled(page > limits.smallestPage);
    if (zoomOut) zoomOut->SetEnabled(page < range);
    if (zoomDefault) zoomDefault->SetEnabled(page < range);
}

void RZoomer::Show(double newPosition, double newPage) {
    SetView(newPosition, newPage);
    PostChangeEvent();
}

void RZoomer::ZoomAt(double point, double newPage) {
    newPage = LimitPage(newPage);
    Show(point - (point - position) * newPage / page, newPage);
}

void RZoomer::SetZoom(double ratio) {
    ZoomAt(position + page / 2, (limits.maximum - limits.minimum) * ratio);
}

void RZoomer::OnScroll() {
    const double range = limits.maximum - limits.minimum;
    Show(limits.minimum + range * scrollBar.GetPosition() / scrollUnits, page);
}

bool RZoomer::SaveState(RXMLItem& item) const {
    RControl::SaveState(item);
    item.SetAttributeDouble("mmin", limits.minimum);
    item.SetAttributeDouble("mmax", limits.maximum);
    item.SetAttributeDouble("pos", position);
    item.SetAttributeDouble("pagesize", page);
    return true;
}

// The saved limits are ignored, because the current ones belong to what is shown now.
void RZoomer::LoadState(const RXMLItem& item) {
    const RControlPointer self(this);
    RControl::LoadState(item);
    if (!self) return;
    const RString* const savedPosition = item.FindAttribute("pos");
    const RString* const savedPage = item.FindAttribute("pagesize");
    SetView(savedPosition ? savedPosition->ToDouble() : position, savedPage ? savedPage->ToDouble() : page);
}
