// Painting a window of 500 controls, after one of them has changed and completely. It is compared with
// drawing the same rectangles directly into one picture.
#include "../../../tests/gui/system/BoxWindow.h"
#include "Compare.h"
#include "gui/system/ROffscreenWindowSystem.h"

namespace {

constexpr RSize screen = {3840, 2160};
constexpr RColor grey = {90, 90, 90, 255};
constexpr RColor halfRed = {0, 0, 255, 128};

// Ten panels with 49 controls each.
struct Editor : BoxWindow {
    Editor() : BoxWindow(RRect::FromCorner({}, screen), grey) {
        for (int32_t panelIndex = 0; panelIndex < 10; ++panelIndex) {
            Box& panel = root.Add(
                RRect::FromCorner({panelIndex % 5 * 760 + 20, panelIndex / 5 * 1060 + 20}, {740, 1040}),
                grey);
            for (int32_t index = 0; index < 49; ++index)
                controls.push_back(&panel.Add(
                    RRect::FromCorner({index % 7 * 105 + 5, index / 7 * 148 + 4}, {100, 140}), halfRed));
        }
        Paint();
    }

    std::vector<Box*> controls;
};

void DrawStraight(RBitmap& picture, const Box& box) {
    const RRect area = RRect::FromCorner(box.GetWindowPosition(), box.GetSize());
    RDrawerToRBitmap(picture).FillRectangle(area, grey, RColorOp::Copy);
    RDrawerToRBitmap(picture).FillRectangle(area, halfRed, RColorOp::Alphablend);
}

void OneControlChanges(benchmark::State& run) {
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    Editor editor;
    RBitmap picture(screen);
    Box& changed = *editor.controls[250];
    Compare(
        run, "straight",
        [&] {
            changed.Invalidate();
            editor.Paint();
        },
        [&] { DrawStraight(picture, changed); });
}
BENCHMARK(OneControlChanges);

void EverythingIsPainted(benchmark::State& run) {
    const RWindows windows(std::make_unique<ROffscreenWindowSystem>());
    Editor editor;
    RBitmap picture(screen);
    Compare(
        run, "straight",
        [&] {
            editor.root.Invalidate();
            editor.Paint();
        },
        [&] {
            RDrawerToRBitmap(picture).FillRectangle(picture.Bounds(), grey, RColorOp::Copy);
            for (const Box* const control : editor.controls)
                DrawStraight(picture, *control);
        });
}
BENCHMARK(EverythingIsPainted)->Unit(benchmark::kMillisecond);

}  // namespace
