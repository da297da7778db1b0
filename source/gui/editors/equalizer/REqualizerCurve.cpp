#include "gui/editors/equalizer/REqualizerCurve.h"

#include <algorithm>

#include "gui/forms/RRows.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/raster/RColorTones.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "values/RRounding.h"

REqualizerCurve::REqualizerCurve(RControl& itsEditor, const RString& newName,
                                 const REqualizerProcessor& itsEqualizer)
    : RGraph(itsEditor, newName), equalizer(itsEqualizer) {
    RKeepShown(*this, [this] { Actualise(); });
}

void REqualizerCurve::Actualise() {
    REqualizerResponse present(equalizer);
    if (response == present) return;
    response = std::move(present);
    Invalidate();
}

void REqualizerCurve::PaintGraph(RDrawer& drawer) {
    const RDrawerClipSaver inside(drawer, editor.GetPlot());
    const RRect clip = drawer.GetClipRect();
    const RColor ink = GetInk(drawer), fill = RFade(ink, 100);
    const RGraphAxis& gain = editor.y;
    const int32_t ground = gain.ToWholePixel(0);
    RPointF last;
    // From the column before, so that parts which are painted alone fit together.
    for (int32_t column = clip.left - 1; column <= clip.right; ++column) {
        const double place = std::clamp(editor.x.ToValue(column), 0.0, 1.0);
        const double decibels = response.GetDecibels(20 * std::pow(1000, place));
        const double shown = std::max(gain.minimum, std::min(decibels, gain.maximum));  // never NaN
        const RPointF next{static_cast<double>(column), gain.ToPixel(shown)};
        const auto row = static_cast<int32_t>(RRoundHalfUp(next.y));
        drawer.FillRectangle({column, std::min(row, ground), column, std::max(row, ground)}, fill,
                             RColorOp::Alphablend);
        if (column >= clip.left) {
            drawer.MoveToF(last);
            drawer.LineToF(next, ink, RColorOp::Alphablend);
        }
        last = next;
    }
}
