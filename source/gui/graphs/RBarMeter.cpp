#include "gui/graphs/RBarMeter.h"

#include <algorithm>

#include "gui/controls/RStyle.h"
#include "gui/controls/buttons/RButton.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/raster/RColorFunctions.h"
#include "values/RRounding.h"

RBarMeter::RBarMeter(RControl& newParent, const RString& newName) : RControl(newParent, newName) {
    SetControlType(RControlType::NoBackground);
    isTabStop = false;
    minimalClientSize = {10, 10};
}

RButton& RBarMeter::AddLabel(bool isAtRight, RStdFont font, RSize minimalSize) {
    auto& label = Add<RButton>("text");
    label.SetControlType(RControlType::NoBackground);
    label.SetFont(font);
    label.layoutRatio = {};
    label.minimalClientSize = isAtRight ? RSize{minimalSize.width, 0} : RSize{0, minimalSize.height};
    if (isAtRight)
        AddLayout<RLayoutRight>().AddControl(label);
    else
        AddLayout<RLayoutBottom>().AddControl(label);
    label.onClick.Connect(this, [](RBarMeter& self, const ROnClickParams& params) {
        self.onClick.Post({{&self}, params.x, params.y});
    });
    return label;
}

// --- Which lights are lit --------------------------------------------------------------------------------

RBarMeter::Scale RBarMeter::GetScale() const {
    const RRect& area = GetRect();
    const bool isUpwards = area.Height() >= area.Width();
    const int32_t scaled = isUpwards ? GetStyle().ScaleY(pitch) : GetStyle().ScaleX(pitch);
    const int32_t step = std::max(2, scaled);
    return {isUpwards, step, ((isUpwards ? area.Height() : area.Width()) - 1) / step};
}

std::vector<uint8_t> RBarMeter::FindLights() const {
    const int32_t last = GetScale().last;
    std::vector<uint8_t> found(static_cast<size_t>(std::max(last, -1) + 1));
    const auto light = [&](double from, double to, size_t tone) {
        const double first = (from - minimum) / (maximum - minimum),
                     end = (to - minimum) / (maximum - minimum);
        if (!(first <= end && first <= 1 && end > 0)) return;  // rejects NaN, too
        const auto find = [&](double position) {
            return static_cast<ptrdiff_t>(RRoundHalfUp(std::clamp(position, 0.0, 1.0) * last));
        };
        std::fill(found.begin() + find(first), found.begin() + find(end) + 1, static_cast<uint8_t>(tone));
    };
    for (size_t index = 0; index < ranges.size() && !found.empty(); ++index) {
        const Range& range = ranges[index];
        if (!range.isEnabled) continue;
        light(range.from, std::min(range.to, range.threshold), 2 * index + 1);
        if (range.to > range.threshold) light(std::max(range.from, range.threshold), range.to, 2 * index + 2);
    }
    return found;
}

void RBarMeter::UpdateGeometry() {
    RControl::UpdateGeometry();
    lights = FindLights();
}

void RBarMeter::Actualise() {
    const std::vector<uint8_t> before = std::exchange(lights, FindLights());
    if (lights.size() != before.size()) return Invalidate();
    const auto first = std::mismatch(lights.begin(), lights.end(), before.begin()).first;
    if (first == lights.end()) return;
    const auto end = std::mismatch(lights.rbegin(), lights.rend(), before.rbegin()).first.base();
    InvalidateRect(GetArea(GetScale(), static_cast<int32_t>(first - lights.begin()),
                           static_cast<int32_t>(end - lights.begin()) - 1));
}

// --- Painting --------------------------------------------------------------------------------------------

RRect RBarMeter::GetArea(const Scale& scale, int32_t first, int32_t last) const {
    const RRect& area = GetRect();
    const int32_t length = scale.pitch - 1;
    if (scale.isUpwards)
        return {area.left, area.bottom - scale.pitch * last - length + 1, area.right,
                area.bottom - scale.pitch * first};
    return {area.left + scale.pitch * first, area.top, area.left + scale.pitch * last + length - 1,
            area.bottom};
}

void RBarMeter::PaintContent(RDrawer& drawer) {
    const Scale scale = GetScale();
    const RRect clip = drawer.GetClipRect();
    const RColor track = RMultiplyAlpha(drawer.GetColor(RStdColor::Shape), 32);
    std::vector<RColor> tones;
    for (const Range& range : ranges)
        for (const Tone& tone : {range.tone, range.upperTone})
            tones.push_back(tone.ownColor.value_or(drawer.GetColor(tone.color)));
    for (size_t index = 0; index < lights.size(); ++index) {
        const auto light = static_cast<int32_t>(index);
        const RRect area = GetArea(scale, light, light);
        if (area.Intersection(clip).IsEmpty()) continue;
        PaintLight(drawer, area, track);
        if (lights[index] > 0 && lights[index] <= tones.size())
            PaintLight(drawer, area, tones[lights[index] - 1u]);
    }
}

void RBarMeter::PaintLight(RDrawer& drawer, const RRect& area, RColor color) const {
    if (pitch == 2) return drawer.FillRectangle(area, color, RColorOp::Alphablend);
    // Large lights are shaded to look round.
    const int32_t brightest = color.Brightest(), other = brightest + (brightest >= 128 ? -64 : 64);
    const auto shade = [&](uint8_t channel) {
        return static_cast<uint8_t>(brightest == 0 ? other : channel * other / brightest);
    };
    const RColor shaded{shade(color.blue), shade(color.green), shade(color.red), color.alpha};
    const bool isUpwards = GetScale().isUpwards;
    if (isUpwards && pitch == 4) {  // three rows, the middle one in the colour itself
        const int32_t row = area.Height() / 3;
        const RRect middle{area.left, area.top + row, area.right, area.bottom - row};
        drawer.FillRectangle({area.left, area.top, area.right, middle.top - 1}, shaded, RColorOp::Alphablend);
        drawer.FillRectangle(middle, color, RColorOp::Alphablend);
        return drawer.FillRectangle({area.left, middle.bottom + 1, area.right, area.bottom}, shaded,
                                    RColorOp::Alphablend);
    }
    drawer.FillRectangleGradient(
        area, color, shaded, isUpwards ? RGradientDirection::TopToBottom : RGradientDirection::LeftToRight,
        RColorOp::Alphablend);
}
