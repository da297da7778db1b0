// The CPU load of an editor that shows music at 20 frames per second: 16 meters, six bands whose limits and
// gains are modulated, and the positions of four modulators. It includes copying to the screen.
#include <array>
#include <chrono>

#include "Compare.h"
#include "gui/StyleInSize.h"
#include "gui/controls/RWindow.h"
#include "gui/controls/layouts/RLayoutLine.h"
#include "gui/graphs/RBandGraph.h"
#include "gui/graphs/RGraphEditor.h"
#include "gui/graphs/RLineGraphVertical.h"
#include "gui/graphs/RPeakMeter.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "values/RValueNumber.h"

namespace {

// Simulates an editor during playback and measures what each new picture costs. LiveEditor builds
// the band graph, the meters and four position lines, and keeps pointers to them. ShowNext gives
// them new values and then calls Paint, which repaints the window and copies only the changed
// areas to a bitmap that stands for the screen. Those areas come from CountingSystem, which
// collects them between two paints. ShowLiveSound compares this with a whole copy and then
// computes the load of a core.
std::shared_ptr<RValueNumber<double>> MakeValue(double number) {
    return std::make_shared<RValueNumber<double>>(number, 0.0, 1.0);
}

struct CountingSystem final : ROffscreenWindowSystem {
    // Only notes the area. Areas aren't merged, so where they overlap, Paint copies the pixels
    // more than once.
    void InvalidateWindow(RNativeWindow&, const RRect& area) override { changed.push_back(area); }
    std::vector<RRect> changed;
};

struct LiveEditor {
    explicit LiveEditor(double size) {
        UseStyleInSize(style, size);
        window = std::make_unique<RWindow>(nullptr, RString("editor"), RString("Editor"));
        auto& rows = window->AddLayout<RLayoutVertical>();
        auto& top = window->Add<RPanel>("top", false);
        auto& row = top.AddLayout<RLayoutHorizontal>();
        rows.AddControl(top);
        AddBands(top, row);
        AddMeters(top, row);
        AddModulators(rows);
        window->ShowWindow();
        window->SetSize({static_cast<int32_t>(1200 * size), static_cast<int32_t>(420 * size)});
        // Has to follow the size of the window and come before the first Paint, which already
        // copies into this bitmap.
        screen.SetSize(window->GetSize());
        Paint();
    }
    ~LiveEditor() {
        window.reset();
        RStyle::SetDefault(nullptr);
    }

    void AddBands(RPanel& top, RLayout& row) {
        auto& editor = top.Add<RGraphEditor>("bands", RStretch());
        editor.x = RGraphAxis::ForFrequencies();
        editor.y.AddMarks(0.25, "{0} dB", 48, -24);
        bands = &editor.Add<RBandGraph>("graph");
        bands->toggles = {{"MultiBandMute"}, {"MultiBandSolo"}, {"MultiBandBypass"}};
        for (int32_t band = 0; band < 6; ++band) {
            // Six bands have only five limits between them, at 1/6 to 5/6, so the first band adds
            // none.
            if (band > 0) bands->model.limits.push_back(MakeValue(band / 6.0));
            bands->model.bands.push_back({MakeValue(0.5), {0, 0, 100, 255}, {false, false, false}});
        }
        row.AddControl(editor);
    }
    void AddMeters(RPanel& top, RLayout& row) {
        meters = &top.Add<RPeakMeters>("meters");
        meters->AddScale(false);
        for (auto& pair : levels) {
            for (RPeakLevel& level : pair)
                level.Prepare(1000);
            meters->AddMeter("In", pair);
        }
        row.AddControl(*meters);
    }
    void AddModulators(RLayout& rows) {
        // A reference to the pointer, because the loop fills the array that ShowNext goes through
        // later.
        for (RLineGraphVertical*& place : places) {
            auto& editor = window->Add<RGraphEditor>({}, RStretch());
            place = &editor.Add<RLineGraphVertical>("place", MakeValue(0));
            rows.AddControl(editor);
        }
    }

    void ShowNext() {
        const auto getRandom = [&] {
            // The product wraps at 32 bits. The upper 24 bits, divided by 2^24, give a number from
            // 0 to just below 1. The seed starts at 1, so each run shows the same sequence.
            seed = seed * 1664525 + 1013904223;
            return static_cast<double>(seed >> 8) / 16777216;
        };
        ++frame;
        // Every tenth frame is a beat, which is twice per second at 20 frames. Levels are then
        // between 0.5 and 0.9, otherwise between 0.3 and 0.54.
        const double beat = frame % 10 == 0 ? 1 : 0.6;
        for (auto& pair : levels)
            for (RPeakLevel& level : pair)
                level.Add(beat * (0.5 + 0.4 * getRandom()), 50);
        meters->Actualise();
        // Each gain swings between 0.1 and 0.9 in about 126 frames. Neighbouring bands are one
        // radian apart, so they don't move in step.
        for (size_t band = 0; band < 6; ++band)
            bands->model.bands[band].gain->SetRelative(0.5 + 0.4 * std::sin(0.05 * frame + 1.0 * band));
        bands->Actualise();
        for (RLineGraphVertical* const place : places) {
            // Keeps only the fraction, so the line runs through and starts again: frame 76 gives
            // 0.988, frame 77 gives 0.001.
            place->model.value->SetRelative(frame * 0.013 - static_cast<int32_t>(frame * 0.013));
            place->Actualise();
        }
        Paint();
    }
    // Window systems only copy the changed areas to the screen.
    void Paint() {
        const RBitmap& picture = window->Paint();
        // Takes the list and leaves it empty, so that an area isn't copied again with the next
        // picture. This follows the painting, so the copied pixels are the new ones.
        for (const RRect& area : std::exchange(system.changed, {}))
            screen.CopyRect(area, picture, area.Corner());
    }

    RWindows windows{std::make_unique<CountingSystem>()};
    // The cast is valid because the line above installs a CountingSystem, so the two have to
    // change together.
    CountingSystem& system = static_cast<CountingSystem&>(RWindows::GetSystem());
    RTexturedStyle style;
    std::unique_ptr<RWindow> window;
    std::array<std::array<RPeakLevel, 2>, 8> levels;
    std::array<RLineGraphVertical*, 4> places;
    RPeakMeters* meters = nullptr;
    RBandGraph* bands = nullptr;
    RBitmap screen;
    int32_t frame = 0;
    uint32_t seed = 1;
};

// Compared with copying the whole window, which is the least that a full repaint takes.
void ShowLiveSound(benchmark::State& run) {
    LiveEditor editor(static_cast<double>(run.range(0)) / 10);
    RBitmap copy(editor.screen.Size());
    Compare(
        run, "whole copy", [&] { editor.ShowNext(); },
        [&] { copy.CopyRect(copy.Bounds(), editor.screen, {}); });
    constexpr int32_t frames = 400;
    // Timed again on its own, because the load needs the absolute time of a frame.
    const auto start = std::chrono::steady_clock::now();
    for (int32_t frame = 0; frame < frames; ++frame)
        editor.ShowNext();
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - start;
    // The mean time per frame, times 20 frames per second, in percent. If the 400 frames take 0.4
    // s, that is 1 ms per frame and 2 percent.
    run.counters["percent of a core"] = 100 * 20 * time.count() / frames;
}
BENCHMARK(ShowLiveSound)->Arg(10)->Arg(20)->Arg(32);

}  // namespace
