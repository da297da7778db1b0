#include "gui/editors/equalizer/REqualizerCurve.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "gui/controls/RStyle.h"
#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RPaintCurve.h"
#include "gui/raster/RColorFunctions.h"

REqualizerCurve::REqualizerCurve(RControl& newParent, const RString& newName,
                                 const REqualizerProcessor& newEqualizer)
    : RGraph(newParent, newName), equalizer(newEqualizer) {
    RUpdateOnRefresh(*this, [this] { Actualise(); });
}

void REqualizerCurve::Actualise() {
    REqualizerResponse current(equalizer);
    if (response == current) return;
    response = std::move(current);
    InvalidateChanges();
}

void REqualizerCurve::UpdateGeometry() {
    RGraph::UpdateGeometry();
    rows = FindRows();
}

std::vector<double> REqualizerCurve::FindRows() const {
    const RGraphAxis& gain = editor.y;
    std::vector<double> found;
    for (int32_t column = editor.x.firstPixel; column <= editor.x.lastPixel; ++column) {
        const double position = std::clamp(editor.x.ToValue(column), 0.0, 1.0);
        const double decibels = response.GetDecibels(20 * std::pow(1000, position));
        found.push_back(gain.ToPixel(std::max(gain.minimum, std::min(decibels, gain.maximum))));  // never NaN
    }
    return found;
}

// Repaints the part of the curve that a band has moved. Elsewhere, the curve keeps its old rows until the
// difference would be visible.
void REqualizerCurve::InvalidateChanges() {
    constexpr double visible = 0.01;  // of a pixel
    const std::vector<double> before = std::exchange(rows, FindRows());
    if (rows.size() != before.size()) return Invalidate();
    RRect area;
    for (size_t column = 0; column < rows.size(); ++column) {
        const auto [top, bottom] = std::minmax({before[column], rows[column]});
        const int32_t x = editor.x.firstPixel + static_cast<int32_t>(column);
        if (bottom - top < visible)
            rows[column] = before[column];
        else
            area = area.Union({x, static_cast<int32_t>(top), x, static_cast<int32_t>(bottom) + 1});
    }
    const int32_t border = GetStyle().ScaleX(2);  // for the width of the line
    if (!area.IsEmpty()) InvalidateInEditor(area.Shrunk({-border, -border}));
}

void REqualizerCurve::PaintGraph(RDrawer& drawer) {
    const RRect plot = editor.GetPlot();
    const auto getRow = [&](double column) { return rows.at(static_cast<size_t>(column) - plot.left); };
    const RColor ink = GetGraphColor(drawer), fill = RMultiplyAlpha(ink, 100);
    RPaintCurve(drawer, {RGetLineWidth(GetStyle()), plot, editor.y.ToWholePixel(0), getRow},
                {ink, fill, fill});
}
