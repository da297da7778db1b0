// Dragging a point of an envelope or an equalizer, from the mouse event to the painted window.
#include <memory>

#include "Compare.h"
#include "gui/StyleInSize.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/editors/equalizer/RAddEqualizer.h"
#include "gui/editors/equalizer/REqualizerModel.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"

namespace {

// Drags a point up and down in an offscreen window and measures the way from the mouse move to the
// finished picture. Screen owns the window system, the style and the window. A benchmark creates
// its model and control, calls Show, which finds the graph and presses the mouse on the point, and
// then Measure, which relies on both. The destructor releases the mouse while the window still
// exists.
struct Screen {
    explicit Screen(double size) {
        UseStyleInSize(style, size);
        window = std::make_unique<RWindow>(nullptr, RString("editor"), RString("Editor"));
    }
    ~Screen() {
        user.Release();
        window.reset();
        RStyle::SetDefault(nullptr);
    }

    // Shows a control and presses the mouse on the point at this place of the graph.
    void Show(RControl& control, const RGraphEditor& shownGraph, double size, RPointF place) {
        window->AddLayout<RLayoutVertical>().AddControl(control);
        window->ShowWindow();
        window->SetSize({static_cast<int32_t>(600 * size), static_cast<int32_t>(400 * size)});
        // MoveTo needs the position and the axes of the graph, so the window gets its size and
        // first picture before.
        window->Paint();
        graph = &shownGraph;
        MoveTo(place);
        user.Press();
    }
    void MoveTo(RPointF place) {
        user.Move(graph->GetScreenPosition() +
                  RPoint{graph->x.ToWholePixel(place.x), graph->y.ToWholePixel(place.y)});
    }
    // Compared with copying the picture of the whole window.
    void Measure(benchmark::State& run, double x, double lowest, double highest) {
        int32_t step = 0;
        const auto showNext = [&]() -> const RBitmap& {
            // Each call moves the point to another height. From 0.3 to 0.7, step 1 gives 0.304 and
            // step 99 gives 0.696, and then it jumps back to 0.3.
            step = (step + 1) % 100;
            MoveTo({x, lowest + (highest - lowest) * step / 100});
            return window->Paint();
        };
        // This reference is used during the whole comparison, so the window has to keep painting
        // into the same bitmap.
        const RBitmap& picture = showNext();
        RBitmap copy(picture.Size());
        Compare(run, "whole copy", showNext, [&] { copy.CopyRect(copy.Bounds(), picture, {}); });
    }

    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    // Initialised from the current system, so it has to stay below windows, which installs it.
    ROffscreenWindowSystem& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    RTexturedStyle style;
    std::unique_ptr<RWindow> window;
    const RGraphEditor* graph = nullptr;
};

void DragAPoint(benchmark::State& run) {
    // The argument is in tenths: 32 means 3.2, and thus a window of 1,920 by 1,280 pixels.
    const double size = static_cast<double>(run.range(0)) / 10;
    REnvelope envelope;
    // Makes 21 points whose heights alternate between 0.5 and 0.8. Point 10, which is dragged, is
    // at 0.5 in both directions.
    for (int32_t index = 0; index <= 20; ++index)
        envelope.points.push_back({.x = index / 20.0, .y = 0.5 + 0.3 * (index % 2)});
    Screen screen(size);
    auto& control = screen.window->Add<REnvelopeEditorControl>("Shape", &envelope);
    screen.Show(control, static_cast<const RGraphEditor&>(*control.GetGraph()->GetParent()), size,
                {0.5, envelope.points[10].y});
    screen.Measure(run, 0.5, 0.3, 0.7);
}
BENCHMARK(DragAPoint)->Arg(10)->Arg(20)->Arg(32);

// With all bands switched on.
void DragABand(benchmark::State& run) {
    const double size = static_cast<double>(run.range(0)) / 10;
    REqualizerProcessor equalizer;
    equalizer.sampleRate = 48000;
    for (auto& band : equalizer.bands)
        band.enabled = true;
    Screen screen(size);
    RGraphEditor& graph = RAddEqualizer(*screen.window, equalizer);
    // Pressing and dragging use this same place, so the band only moves vertically.
    const double x = REqualizerModel::ToPosition(equalizer.bands[3].x);
    screen.Show(graph, graph, size, {x, equalizer.bands[3].y});
    screen.Measure(run, x, -12, 12);
}
BENCHMARK(DragABand)->Arg(10)->Arg(20)->Arg(32);

}  // namespace
