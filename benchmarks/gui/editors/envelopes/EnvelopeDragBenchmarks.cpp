// A point of an envelope is dragged: from the mouse to the picture of the window.
#include <memory>

#include "Compare.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/editors/envelopes/REnvelopeEditor.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"

namespace {

// Drags the middle point of an envelope with 21 points and measures until the window is painted.
// The constructor prepares everything up to the pressed mouse button, so that ShowNext only has to
// move the mouse and paint. DragAPoint compares this with copying the finished picture, at three
// sizes given in tenths.
struct DraggedEnvelope {
    explicit DraggedEnvelope(double size) {
        // The size has to be in the definition before LoadDefinition, and the style has to be the
        // default before the window is created.
        style.LoadBuiltInResources();
        for (const char* const factor : {"ResizeX", "ResizeY"})
            style.GetDefinition().SetAttribute(RString::FromStaticText(factor), RString::FromDouble(size, 6));
        style.LoadDefinition();
        RStyle::SetDefault(&style);
        for (int32_t index = 0; index <= 20; ++index)
            envelope.points.push_back({.x = index / 20.0, .y = 0.5 + 0.3 * (index % 2)});
        window = std::make_unique<RWindow>(nullptr, RString("editor"), RString("Editor"));
        auto& control = window->Add<REnvelopeEditorControl>("Shape", &envelope);
        window->AddLayout<RLayoutVertical>().AddControl(control);
        window->ShowWindow();
        window->SetSize({static_cast<int32_t>(600 * size), static_cast<int32_t>(400 * size)});
        window->Paint();
        graph = static_cast<const RGraphEditor*>(control.GetGraph()->GetParent());
        // Point 10 has x = 10 / 20 = 0.5, the place that MoveTo uses, so the press hits this
        // point.
        MoveTo(envelope.points[10].y);
        user.Press();
    }
    // The button is released while the window exists, and the default style is reset before the
    // style itself is destroyed.
    ~DraggedEnvelope() {
        user.Release();
        window.reset();
        RStyle::SetDefault(nullptr);
    }

    void MoveTo(double y) {
        user.Move(graph->GetScreenPosition() + RPoint{graph->x.ToWholePixel(0.5), graph->y.ToWholePixel(y)});
    }
    const RBitmap& ShowNext() {
        step = (step + 1) % 100;
        // The height runs from 0.304 to 0.696, then starts again at 0.3, so no two calls in a row
        // show the same picture.
        MoveTo(0.3 + 0.004 * step);
        return window->Paint();
    }

    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    ROffscreenWindowSystem& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    RTexturedStyle style;
    REnvelope envelope;
    std::unique_ptr<RWindow> window;
    const RGraphEditor* graph = nullptr;
    int32_t step = 0;
};

// Beside a copy of the whole window.
void DragAPoint(benchmark::State& run) {
    DraggedEnvelope dragged(static_cast<double>(run.range(0)) / 10);
    const RBitmap& picture = dragged.ShowNext();
    RBitmap copy(picture.Size());
    Compare(
        run, "whole copy", [&] { dragged.ShowNext(); }, [&] { copy.CopyRect(copy.Bounds(), picture, {}); });
}
BENCHMARK(DragAPoint)->Arg(10)->Arg(20)->Arg(32);

}  // namespace
