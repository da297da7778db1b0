#include "gui/controls/layouts/RLayoutLine.h"

#include <algorithm>

#include "gui/controls/RControl.h"
#include "gui/controls/RStyle.h"
#include "gui/controls/layouts/RShares.h"

namespace {

// A collapsed control keeps the height of its caption.
bool Grows(const RControl& control, RAxis axis) {
    return RAlong(axis, control.layoutRatio) > 0 && !(axis == RAxis::Vertical && control.IsCollapsed());
}

int32_t GetSpaceAfter(const RControl& control, RAxis axis) {
    const RStyle& style = control.GetStyle();
    return axis == RAxis::Horizontal ? style.ScaleX(control.layoutSpace) : style.ScaleY(control.layoutSpace);
}

}  // namespace

RLayoutLine::Line RLayoutLine::Measure(RAxis axis, int32_t crossSize, RLayoutSizes sizes) {
    const int32_t space = GetSpace();
    Line line;
    for (RControl* const control : controls) {
        if (!control->IsVisible()) continue;
        const bool grows = Grows(*control, axis);
        if (grows) line.shares += RAlong(axis, control->layoutRatio);
        if (control->isPlastic)
            (grows ? line.growing : line.fixed) += FitPlastic(*control, axis, crossSize);
        else if (!grows)
            line.fixed += GetExtent(*control, axis, sizes);
        line.fixed += space + GetSpaceAfter(*control, axis);
        ++line.controls;
    }
    return line;
}

void RLayoutLine::PlaceAlong(RAxis axis, const RRect& area, const Line& line) {
    const int32_t space = GetSpace();
    RShares shares{std::max(0, RAlong(axis, area.Size()) + space - line.fixed), line.shares};
    RRect cell = area;
    for (RControl* const control : controls) {
        if (!control->IsVisible()) continue;
        const int32_t extent = Grows(*control, axis) ? shares.Take(RAlong(axis, control->layoutRatio))
                                                     : RAlong(axis, control->GetSize()) +
                                                           2 * RAlong(axis, control->GetScaledLayoutMargin());
        REnd(axis, cell) = RBegin(axis, cell) + extent - 1;
        Place(*control, cell);
        RBegin(axis, cell) += extent + space + GetSpaceAfter(*control, axis);
    }
}

int32_t RLayoutLine::GetNeededLength(RAxis axis, const Line& line, int32_t fixed, RLayoutSizes sizes) const {
    int64_t shared = 0;
    for (const RControl* const control : controls) {
        if (!control->IsVisible() || control->isPlastic || !Grows(*control, axis)) continue;
        const int32_t ratio = RAlong(axis, control->layoutRatio);
        shared =
            std::max(shared, RShares::GetLengthFor(GetExtent(*control, axis, sizes), ratio, line.shares));
    }
    return static_cast<int32_t>(std::clamp<int64_t>(fixed + shared - GetSpace(), 0, INT32_MAX));
}

int32_t RLayoutLine::GetThickness(RAxis crossAxis, RLayoutSizes sizes) const {
    int32_t thickness = 0;
    for (const RControl* const control : controls)
        if (control->IsVisible()) thickness = std::max(thickness, GetExtent(*control, crossAxis, sizes));
    return thickness;
}

bool RLayoutLine::CanStretch(RAxis axis) const {
    return std::any_of(controls.begin(), controls.end(), [&](const RControl* control) {
        return control->IsVisible() && RAlong(axis, control->layoutRatio) > 0 &&
               RAlong(axis, control->GetStretch());
    });
}

// If the only control is plastic, such as a text, it becomes as thick as it needs to be at this length.
void RLayoutSide::FitOnlyPlastic(int32_t length) {
    if (controls.size() != 1 || !controls.front()->IsVisible() || !controls.front()->isPlastic) return;
    RControl& control = *controls.front();
    SetMinimalExtent(control, RCrossAxis(axis), GetPlasticExtent(control, RCrossAxis(axis), length));
}

RRect RLayoutSide::Arrange(const RRect& area) {
    FitOnlyPlastic(RAlong(axis, area.Size()));
    const RAxis crossAxis = RCrossAxis(axis);
    const int32_t thickness = GetThickness(crossAxis, RLayoutSizes::Current);
    if (thickness <= 0) return area;

    RRect strip = area;
    RRect rest = area;
    if (side == Left || side == Top) {
        REnd(crossAxis, strip) = RBegin(crossAxis, strip) + thickness - 1;
        RBegin(crossAxis, rest) += thickness + GetSpace();
    } else {
        RBegin(crossAxis, strip) = REnd(crossAxis, strip) - thickness + 1;
        REnd(crossAxis, rest) -= thickness + GetSpace();
    }
    PlaceAlong(axis, strip, Measure(axis, thickness, RLayoutSizes::Current));
    return rest;
}

void RLayoutSide::AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) {
    if (sizes == RLayoutSizes::Minimal) FitOnlyPlastic(RAlong(axis, needs.minimum));
    const RAxis crossAxis = RCrossAxis(axis);
    const int32_t thickness = GetThickness(crossAxis, RLayoutSizes::Current);  // as Arrange does
    if (thickness <= 0) return;

    needs.AddStrip(crossAxis, thickness, GetSpace());
    const Line line = Measure(axis, thickness, sizes);
    RAlong(axis, needs.required) =
        std::max(RAlong(axis, needs.required), GetNeededLength(axis, line, line.fixed, sizes));
}

RStretch RLayoutSide::GetStretch() const {
    RStretch stretch;
    RAlong(axis, stretch) = CanStretch(axis);
    return stretch;
}

RRect RLayoutClient::Arrange(const RRect& area) {
    const Line line = Measure(axis, RAlong(RCrossAxis(axis), area.Size()), RLayoutSizes::Current);
    if (line.controls > 0) PlaceAlong(axis, area, line);
    return {};
}

void RLayoutClient::AddNeeds(RLayoutNeeds& needs, RLayoutSizes sizes) {
    if (controls.empty()) return;
    const RAxis crossAxis = RCrossAxis(axis);
    const int32_t thickness = GetThickness(crossAxis, sizes);
    const Line line = Measure(axis, std::max(thickness, RAlong(crossAxis, needs.minimum)), sizes);
    const int32_t length = GetNeededLength(axis, line, line.fixed + line.growing, sizes);
    needs.Require(RMakeSize(axis, length, thickness));
}

RStretch RLayoutClient::GetStretch() const {
    return {CanStretch(RAxis::Horizontal), CanStretch(RAxis::Vertical)};
}
