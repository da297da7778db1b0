#include "gui/graphs/RFrequencyAreasGraph.h"

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "values/RLogFrequency.h"
#include "values/RRounding.h"

// --- Storage ---------------------------------------------------------------------------------------------

void RFrequencyAreas::Area::Store(const RStoreContext& context) {
    constexpr int32_t farthest = 1000;  // the highest row and height that a file can ask for
    context.GetSubItem("Min").Store("value", minimum);
    context.GetSubItem("Max").Store("value", maximum);
    RString colorText = color.ToHexText();
    context.Store("Color", colorText, "");
    color = RColor::FromHexText(colorText);
    int32_t state = enabled;
    context.Store("Enabled", state);
    enabled = state & 3;
    context.Store("Row", row);
    context.Store("Height", height);
    context.Store("Name", name);
    row = std::clamp(row, -farthest, farthest);
    height = std::clamp(height, 1, farthest);
}

void RFrequencyAreas::Store(const RStoreContext& context) {
    const RSynchronizerLock guard(lock);
    if (!context.saving) {
        areas.clear();
        for (const auto& item : context.item->GetSubItems())
            if (item->GetName().EqualsNoCase("Item")) areas.emplace_back().Store(RStoreContext::Load(*item));
    } else {
        for (Area& area : areas)
            area.Store(RStoreContext::Save(*context.item->AppendSubItem("Item")));
    }
    context.Store("RowHeight", rowHeight, 20);
    context.Store("FromTop", isFromTop, false);
    context.Store("InvertRows", isInverted, false);
    context.Store("MaximizeRows", fillsHeight, false);
    context.Store("Alpha", opacity, 0.5);
    opacity = std::clamp(opacity, 0.0, 1.0);
}

// --- Display ---------------------------------------------------------------------------------------------

RFrequencyAreasGraph::RFrequencyAreasGraph(RControl& newParent, const RString& newName,
                                           const RFrequencyAreas& shownAreas)
    : RGraph(newParent, newName), data(shownAreas) {}

namespace {

// Returns a dark outline for light colours, and a light one for dark colours.
RColor FindOutline(RColor fill, uint8_t alpha) {
    RColor::HSV hsv = fill.GetHSV();
    hsv.value = static_cast<uint8_t>(hsv.value >= 128 ? std::max(0, hsv.value - 180)
                                                      : std::min(255, hsv.value + 180));
    return RColor::FromHSV(hsv, alpha);
}

}  // namespace

void RFrequencyAreasGraph::PaintGraph(RDrawer& drawer) {
    const RSynchronizerLock guard(data.lock);
    const RRect plot = editor.GetPlot();
    const RDrawerClipSaver clip(drawer, plot);
    int32_t first = INT32_MAX, end = INT32_MIN;  // of the rows in use
    for (const RFrequencyAreas::Area& area : data.areas) {
        if (area.enabled == 0) continue;
        first = std::min(first, area.row);
        end = std::max(end, area.row + area.height);
    }
    if (end <= first) return;

    const double pitch = data.fillsHeight ? static_cast<double>(plot.bottom - plot.top) / (end - first)
                                          : drawer.ScaleY(data.rowHeight);
    const auto alpha = static_cast<uint8_t>(data.opacity * 255);
    const auto getColumn = [&](double logFrequency) {
        return editor.x.ToWholePixel(std::clamp((logFrequency - RToLogFrequency(20)) / 3, 0.0, 1.0));
    };
    const auto getLine = [&](int32_t row) {
        const double way = std::clamp(row * pitch, -1e6, 1e6);
        return static_cast<int32_t>(RRoundHalfUp(data.isFromTop ? plot.top + way : plot.bottom - way));
    };
    for (const RFrequencyAreas::Area& area : data.areas) {
        if (area.enabled == 0) continue;
        const int32_t row = (data.isInverted ? end + first - area.row - area.height : area.row) -
                            (data.fillsHeight ? first : 0);
        const auto [left, right] = std::minmax({getColumn(area.minimum), getColumn(area.maximum)});
        const int32_t begin = getLine(row), last = getLine(row + area.height);
        const RRect box{left, std::min(begin, last), right, std::max(begin, last)};
        const RColor outline = FindOutline(area.color, alpha);
        drawer.FillRectangle(box, RMultiplyAlpha(area.color, alpha), RColorOp::Alphablend);
        drawer.Rectangle(box, outline, RColorOp::Alphablend);
        drawer.AlignedTextOut(drawer.GetFont(RStdFont::Small), box.Shrunk({1, 1}), area.name, 0, outline,
                              RColorOp::Alphablend);
    }
}
