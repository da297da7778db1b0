#include "gui/editors/waveforms/RAudioImageGraph.h"

#include <algorithm>
#include <cmath>

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RPaintCurve.h"
#include "gui/raster/RColorTones.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "vector/core/Vectors.h"

RAudioImageGraph::RAudioImageGraph(RControl& below, const RString& newName, const RAudioSample& shownSound,
                                   RSynchronizer& lock)
    : RGraph(below, newName), sound(shownSound), soundLock(lock) {}

void RAudioImageGraph::Actualise() {
    columns.clear();
    RGraph::Actualise();
}

// Long sounds have far more samples than the plot has columns: each is looked at once for a view.
void RAudioImageGraph::Measure() {
    const View view{editor.x.viewStart, editor.x.viewEnd, editor.x.firstPixel, editor.x.lastPixel};
    if (!columns.empty() && measured == view) return;
    measured = view;
    columns.assign(static_cast<size_t>(view.lastPixel - view.firstPixel + 1), {});
    const RSynchronizerLock guard(soundLock);
    if (sound.IsEmpty()) return;
    const float* const samples = sound.GetChannel(0);
    const int32_t last = sound.GetLength() - 1;
    const auto getPlace = [&](int32_t column) {
        return std::clamp(editor.x.ToValue(column), 0.0, 1.0) * last;
    };
    const double pixel = editor.y.GetPixelSize();
    isLine = true;
    for (int32_t index = view.firstPixel; index <= view.lastPixel; ++index) {
        // With the first sample of the next one, so that they meet.
        const double place = getPlace(index);
        const auto first = static_cast<int32_t>(place), next = static_cast<int32_t>(getPlace(index + 1));
        Column& column = columns[static_cast<size_t>(index - view.firstPixel)];
        column.first =
            std::lerp(samples[first], samples[std::min(first + 1, last)], static_cast<float>(place - first));
        RVecMinMaxFloat(samples + first, next - first + 1, &column.lowest, &column.highest);
        const auto [low, high] = std::minmax({samples[first], samples[next]});
        isLine = isLine && low - column.lowest < pixel && column.highest - high < pixel;
    }
}

void RAudioImageGraph::PaintGraph(RDrawer& drawer) {
    Measure();
    if (sound.IsEmpty()) return;
    const RDrawerClipSaver inside(drawer, editor.GetPlot());
    const RRect clip = drawer.GetClipRect();
    const RColor ink = RFade(GetInk(drawer), 200);
    if (isLine) {
        std::vector<RPointF> line;
        for (const Column& column : columns)
            line.push_back(
                {measured.firstPixel + static_cast<double>(line.size()), editor.y.ToPixel(column.first)});
        return RPaintStroke(drawer, RGetLineWidth(GetStyle()), line, ink);
    }
    for (int32_t index = std::max(clip.left, measured.firstPixel);
         index <= std::min(clip.right, measured.lastPixel); ++index) {
        const Column& column = columns[static_cast<size_t>(index - measured.firstPixel)];
        drawer.FillRectangle(
            {index, editor.y.ToWholePixel(column.highest), index, editor.y.ToWholePixel(column.lowest)}, ink,
            RColorOp::Alphablend);
    }
}
