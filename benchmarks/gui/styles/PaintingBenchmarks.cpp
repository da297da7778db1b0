// Painting an editor that fills a screen of 3,840 by 2,160 pixels, at twice the usual size, compared with
// copying its picture.
#include "Compare.h"
#include "gui/StyleInSize.h"
#include "gui/controls/RPanel.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/layouts/RLayoutGrid.h"
#include "gui/controls/values/RCreateValueControl.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "values/RValueNumber.h"

namespace {

struct Editor {
    Editor() {
        UseStyleInSize(style, 2);

        window = std::make_unique<RWindow>(nullptr, RString("editor"), RString("Editor"));
        auto& panels = window->AddLayout<RLayoutGrid>(4);
        for (int32_t number = 0; number < 12; ++number) {
            auto& panel = window->Add<RPanel>();
            panel.SetCaption("Delay", RCaptionType::Normal);
            panels.AddControl(panel);
            const REditorMode mode = number % 2 == 0 ? REditorMode::Sliders : REditorMode::Knobs;
            for (int32_t index = 0; index < 12; ++index) {
                auto& added = RCreateValueControl(panel, mode, RContentDataRef::FromText("Feedback"), {},
                                                  std::make_shared<RValueNumber<double>>(0.5, 0.0, 1.0));
                if (number == 1) knob = &added;
            }
        }
        window->ShowWindow();
        window->SetSize({3840, 2160});
        window->Paint();
    }
    ~Editor() {
        window.reset();
        RStyle::SetDefault(nullptr);
    }

    RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    RTexturedStyle style;
    std::unique_ptr<RWindow> window;
    RControlValue* knob = nullptr;
};

void Measure(benchmark::State& run, Editor& editor, const std::function<void()>& change) {
    RBitmap picture(editor.window->GetSize());
    Compare(
        run, "copy",
        [&] {
            change();
            editor.window->Paint();
        },
        [&] { picture.CopyRect(picture.Bounds(), editor.window->Paint(), {}); });
}

void TheWindowIsPainted(benchmark::State& run) {
    Editor editor;
    Measure(run, editor, [&] { editor.window->Invalidate(); });
}
BENCHMARK(TheWindowIsPainted)->Unit(benchmark::kMillisecond);

void AKnobIsDragged(benchmark::State& run) {
    Editor editor;
    int32_t step = 1;
    Measure(run, editor, [&] { editor.knob->StepValue(step = -step); });
}
BENCHMARK(AKnobIsDragged)->Unit(benchmark::kMillisecond);

// As if the user drags the corner of the window.
void TheWindowIsResized(benchmark::State& run) {
    Editor editor;
    int32_t width = editor.window->GetSize().width;
    Measure(run, editor, [&] { editor.window->SetSize({width ^= 1, 2160}); });
}
BENCHMARK(TheWindowIsResized)->Unit(benchmark::kMillisecond);

}  // namespace
