#include "gui/controls/layouts/RLayout.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/RException.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/RWindow.h"

RLayout::~RLayout() {
    while (!controls.empty())
        RLayout::RemoveControl(*controls.front());
}

void RLayout::AddControl(RControl& control) {
    if (control.parentLayout) control.parentLayout->RemoveControl(control);
    if (defaultMargin.x >= 0) control.layoutMargin.x = defaultMargin.x;
    if (defaultMargin.y >= 0) control.layoutMargin.y = defaultMargin.y;
    controls.push_back(&control);
    control.SetLayout(this);
    if (owner.GetWindow().CanUpdate()) control.FitToContents();  // as the others when the window opened
}

void RLayout::RemoveControl(RControl& control) {
    const auto found = std::find(controls.begin(), controls.end(), &control);
    if (found == controls.end()) throw RException("Index out of range.");
    controls.erase(found);
    control.SetLayout(nullptr);
}

int32_t RLayout::GetSpace() const {
    return controls.empty() ? 0 : GetDefaultSpace();
}

// The additional space scales by the smaller one of the factors for width and height. It may be negative, so
// absolute values are compared.
int32_t RLayout::GetDefaultSpace() const {
    const RStyle& style = owner.GetStyle();
    const int32_t wide = style.ScaleX(additionalSpace), high = style.ScaleY(additionalSpace);
    return style.GetStdSpace(standardSpace) + (std::abs(wide) < std::abs(high) ? wide : high);
}

int32_t RLayout::GetExtent(const RControl& control, RAxis axis, RLayoutSizes sizes) {
    const int32_t borders = 2 * RAlong(axis, control.GetScaledLayoutMargin());
    const int32_t current = RAlong(axis, control.GetSize());
    if (axis == RAxis::Vertical && control.IsCollapsed()) return current + borders;

    const int32_t minimal = RAlong(axis, control.GetMinimalSize());
    if (control.isPlastic) return minimal + borders;
    if (sizes == RLayoutSizes::Current) return current + borders;
    return borders + (RAlong(axis, control.layoutRatio) > 0 ? minimal : std::max(minimal, current));
}

int32_t RLayout::GetPlasticExtent(RControl& control, RAxis axis, int32_t cellCrossSize) {
    const int32_t border = RAlong(RCrossAxis(axis), control.GetScaledLayoutMargin());
    return control.ComputePlasticOuterSize(axis, cellCrossSize - 2 * border);
}

int32_t RLayout::FitPlastic(RControl& control, RAxis axis, int32_t cellCrossSize) {
    RAlong(axis, control.geometry.size) = GetPlasticExtent(control, axis, cellCrossSize);
    return RAlong(axis, control.geometry.size) + 2 * RAlong(axis, control.GetScaledLayoutMargin());
}

void RLayout::SetMinimalExtent(RControl& control, RAxis axis, int32_t extent) {
    RAlong(axis, control.geometry.minimalSize) = extent;
}

namespace {

struct Span {
    int32_t position;
    int32_t extent;
};

// Returns the position and the length of a control between the two ends of its cell.
Span FindSpan(const RControl& control, RAxis axis, int32_t begin, int32_t end) {
    const int32_t border = RAlong(axis, control.GetScaledLayoutMargin());
    const int32_t extent = RAlong(axis, control.GetSize());
    if (control.isPlastic || RAlong(axis, control.layoutRatio) > 0)
        return {begin + border, std::max(0, end - begin + 1 - 2 * border)};

    const int placement = static_cast<int>(control.layoutPlacement) >> (axis == RAxis::Horizontal ? 0 : 2);
    if (placement & 1) return {begin + border, extent};
    if (placement & 2) return {end - border - extent, extent};
    return {begin + (end - begin + 1 - extent) / 2, extent};
}

}  // namespace

void RLayout::Place(RControl& control, const RRect& cell) {
    const auto [x, width] = FindSpan(control, RAxis::Horizontal, cell.left, cell.right);
    const auto [y, height] = FindSpan(control, RAxis::Vertical, cell.top, cell.bottom);
    control.positionInParent = {x, y};
    control.geometry.size.width = width;
    if (!control.IsCollapsed()) control.geometry.size.height = height;
}
