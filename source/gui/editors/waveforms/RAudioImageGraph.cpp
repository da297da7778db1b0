#include "gui/editors/waveforms/RAudioImageGraph.h"

#include <algorithm>

#include "foundation/threads/RSynchronizerLock.h"
#include "gui/controls/RStyle.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RPaintCurve.h"
#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"

RAudioImageGraph::RAudioImageGraph(RControl& newParent, const RString& newName,
                                   const RAudioSample& shownSound, RSynchronizer& lock)
    : RGraph(newParent, newName), sound(shownSound), soundLock(lock) {}

void RAudioImageGraph::Actualise() {
    shown.reset();
    RGraph::Actualise();
}

void RAudioImageGraph::Render(const View& view) {
    image = RBitmap(view.size);
    std::fill_n(image.At(0, 0), view.size.width * view.size.height, RColor{255, 255, 255, 0});
    const auto getInk = [this](RStdColor color) {
        return GetStyle().GetColor(color, this, RPaintState::Enabled);
    };
    const auto& [time, level] = isVertical ? std::pair(view.y, view.x) : std::pair(view.x, view.y);
    RAudioWaveform waveform;
    waveform.isVertical = isVertical;
    waveform.value = value;
    waveform.colors[0] = getInk(RStdColor::Blue);
    waveform.colors[1] = getInk(RStdColor::Red);
    waveform.topValue = static_cast<float>(isVertical ? level.x : level.y);
    waveform.bottomValue = static_cast<float>(isVertical ? level.y : level.x);

    const int32_t last = sound.GetLength() - 1;
    const auto getFrame = [last](double position) {
        return std::clamp(static_cast<int32_t>(position * (last + 1)), 0, last);
    };
    waveform.firstFrame = getFrame(time.x);
    waveform.lastFrame = getFrame(time.y);
    for (int32_t channel = 0; channel < sound.GetChannelCount(); ++channel)
        waveform.channels.push_back(sound.GetChannel(channel));
    RRenderAudioWaveform(waveform, image);
}

void RAudioImageGraph::PaintPeriod(RDrawer& drawer) {
    const RRect plot = editor.GetPlot();
    const RDrawerClipSaver inside(drawer, plot);
    std::vector<RPointF> line;
    for (int32_t column = plot.left; column <= plot.right; ++column) {
        const double position = std::clamp(editor.x.ToValue(column), 0.0, 1.0) * (sound.GetLength() - 1);
        line.push_back({column * 1.0, editor.y.ToPixel(sound.GetChannel(0)[static_cast<int32_t>(position)])});
    }
    RPaintStroke(drawer, RGetLineWidth(GetStyle()), line, RMultiplyAlpha(GetGraphColor(drawer), 200));
}

void RAudioImageGraph::PaintGraph(RDrawer& drawer) {
    const RRect plot = editor.GetPlot();
    const RSynchronizerLock guard(soundLock);  // a host may be loading another song
    if (sound.IsEmpty() || plot.IsEmpty()) return;
    if (isPeriod) return PaintPeriod(drawer);
    const auto getRange = [](const RGraphAxis& axis) {
        return RPointF{axis.ToValue(axis.firstPixel), axis.ToValue(axis.lastPixel)};
    };
    const View view{plot.Size(), getRange(editor.x), getRange(editor.y)};
    if (shown != view) Render(view);
    shown = view;
    drawer.BitBlt(plot, image, {}, 200, RColorOp::Alphablend);
}
