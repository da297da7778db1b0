// A window of 500 labels in 50 panels, on a screen of 3,840 by 2,160 pixels.
#include "../../../tests/gui/controls/PlainStyle.h"
#include "Compare.h"
#include "gui/controls/RControlContent.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"

namespace {

// Builds a window of ten columns with five panels of ten labels each, and times three kinds of
// work on it: the layout, measuring the controls, and repainting one label. Each benchmark has its
// own Editor, whose constructor shows, sizes and paints the window, so that the measured work
// starts from a finished one. The other side of each comparison does only the bare arithmetic or
// text work.
constexpr RSize screen = {3840, 2160};

struct Editor {
    Editor() {
        auto& columns = window.AddLayout<RLayoutHorizontal>();
        for (int column = 0; column < 10; ++column) {
            RControl& strip = window.Add<RControl>();
            auto& panels = strip.AddLayout<RLayoutVertical>();
            columns.AddControl(strip);
            for (int row = 0; row < 5; ++row) {
                RControl& panel = strip.Add<RControl>();
                auto& grid = panel.AddLayout<RLayoutGrid>(2);
                panels.AddControl(panel);
                for (int index = 0; index < 10; ++index)
                    grid.AddControl(panel.Add<RControlContent>({}, RContentDataRef::FromText("Feedback")));
            }
        }
        // Goes down from the window by column, panel and label to one in the midst of the tree,
        // which RepaintOneControl uses.
        label = window.GetChildren()[5]->GetChildren()[2]->GetChildren()[3];
        window.ShowWindow();
        window.SetSize(screen);
        window.Paint();
    }

    // The order of the members matters: the window system and the style exist before the window
    // and are destroyed after it.
    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    PlainStyle style;
    RWindow window{nullptr, "editor", "Editor"};
    RControl* label = nullptr;
};

// Compared with a loop that only computes the same number of rectangles.
void LayOutAnew(benchmark::State& run) {
    Editor editor;
    std::vector<RRect> rects(500);
    Compare(
        run, "bare loop", [&] { editor.window.Update(); },
        [&] {
            // Twenty columns and 25 rows fill the screen. Multiplying before dividing keeps the
            // rounding from adding up: index 499 is in column 19 and row 24, so its corner is at
            // 3,648 and 2,073.
            for (int32_t index = 0; index < 500; ++index)
                rects[static_cast<size_t>(index)] = RRect::FromCorner(
                    {index % 20 * screen.width / 20, index / 20 * screen.height / 25}, {190, 80});
            benchmark::DoNotOptimize(rects.data());
        });
}
BENCHMARK(LayOutAnew);

// Measures all controls, as after a change of the style. Compared with measuring only their texts.
void MeasureAnew(benchmark::State& run) {
    Editor editor;
    Compare(
        run, "its texts", [&] { editor.window.UpdateMinimalSize(); },
        [&] {
            // All labels show this same text, so 500 extents match what the window has to measure.
            for (int index = 0; index < 500; ++index)
                benchmark::DoNotOptimize(RTextLayout::Extent(editor.style.font, "Feedback"));
        });
}
BENCHMARK(MeasureAnew);

// Compared with drawing only the text into a bitmap.
void RepaintOneControl(benchmark::State& run) {
    Editor editor;
    // Has the size of the label, so that both sides draw into an equal area.
    RBitmap bitmap(editor.label->GetSize());
    Compare(
        run, "its text",
        [&] {
            // The window was already painted, so without this there would be no change to paint.
            editor.label->Invalidate();
            editor.window.Paint();
        },
        [&] {
            RDrawerToRBitmap(bitmap).AlignedTextOut(editor.style.font, bitmap.Bounds(), "Feedback", 24,
                                                    {0, 0, 0, 255}, RColorOp::Alphablend);
        });
}
BENCHMARK(RepaintOneControl);

}  // namespace
