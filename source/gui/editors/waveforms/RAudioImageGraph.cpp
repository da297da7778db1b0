#include "gui/editors/waveforms/RAudioImageGraph.h"

#include <algorithm>
#include <cmath>

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/graphs/RGraphEditor.h"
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
    const auto getSample = [&](int32_t column) {
        return static_cast<int32_t>(std::clamp(editor.x.ToValue(column), 0.0, 1.0) * last);
    };
    for (int32_t column = view.firstPixel; column <= view.lastPixel; ++column) {
        // With the first sample of the next one, so that they meet.
        const int32_t first = getSample(column), next = getSample(column + 1);
        Extent& extent = columns[static_cast<size_t>(column - view.firstPixel)];
        RVecMinMaxFloat(samples + first, next - first + 1, &extent.lowest, &extent.highest);
    }
}

void RAudioImageGraph::PaintGraph(RDrawer& drawer) {
    Measure();
    if (sound.IsEmpty()) return;
    const RDrawerClipSaver inside(drawer, editor.GetPlot());
    const RRect clip = drawer.GetClipRect();
    const RColor ink = RFade(GetInk(drawer), 200);
    for (int32_t column = std::max(clip.left, measured.firstPixel);
         column <= std::min(clip.right, measured.lastPixel); ++column) {
        const Extent& extent = columns[static_cast<size_t>(column - measured.firstPixel)];
        drawer.FillRectangle(
            {column, editor.y.ToWholePixel(extent.highest), column, editor.y.ToWholePixel(extent.lowest)},
            ink, RColorOp::Alphablend);
    }
}
