#include "plugin/parameters/RParameterNotifier.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "Promptness.h"
#include "Repeat.h"
#include "plugin/StubPlugin.h"
#include "plugin/effects/RPluginParameter.h"
#include "plugin/parameters/RModulationParameters.h"

namespace {

using std::chrono::milliseconds;

// Opens and closes the editor, and handles its events like a window system.
class GuiThread final : public REventTarget {
public:
    explicit GuiThread(RAudioPlugin& owner) : plugin(owner) {
        for (const auto& adapter : plugin.GetParameters().GetAdapters())
            adapter->changed.Connect(this, &GuiThread::Draw);
        thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
    }
    ~GuiThread() override { thread = {}; }

    std::atomic<bool> isEditorOpen = true;
    std::atomic<double> drawnValue = -1;  // of the first parameter
    std::atomic<int32_t> drawCount = 0;

private:
    void Draw() {
        ++drawCount;
        drawnValue = plugin.GetParameter(0);
    }
    void Run(const std::stop_token& stop) {
        for (bool wasOpen = false; !stop.stop_requested() || wasOpen;) {
            const bool isOpen = isEditorOpen && !stop.stop_requested();
            if (isOpen && !wasOpen) plugin.GetParameterNotifier().Start();
            if (!isOpen && wasOpen) plugin.GetParameterNotifier().Stop();
            wasOpen = isOpen;
            REventProcessor::GetGlobal().ProcessEvents();
            std::this_thread::sleep_for(milliseconds(10));
        }
    }

    RAudioPlugin& plugin;
    std::jthread thread;
};

TEST(RParameterNotifier, ShowsWhatIsNewAtOnce) {
    StubPlugin plugin;
    GuiThread gui(plugin);
    double value = 0;
    ExpectWithin50Milliseconds([&] {
        std::this_thread::sleep_for(milliseconds(40));  // until the GUI thread rests
        const Clock::time_point start = Clock::now();
        plugin.SetParameter(0, value += 0.001);
        while (gui.drawnValue != value && CountMilliseconds(start) < 10'000)
            std::this_thread::yield();
        return CountMilliseconds(start);
    });

    const int32_t before = gui.drawCount;
    plugin.SetParameter(0, value);
    std::this_thread::sleep_for(milliseconds(100));
    EXPECT_EQ(gui.drawCount, before) << "it is not new";
}

// All values are drawn when the display starts, before the editor is seen. Otherwise the editor would be
// painted twice.
TEST(RParameterNotifier, ShowsAllValuesWhenItStarts) {
    struct Editor : REventTarget {
        void Draw() { ++drawCount; }
        int32_t drawCount = 0;
    };
    StubPlugin plugin;
    Editor editor;
    plugin.GetParameters().GetAdapters().front()->changed.Connect(&editor, &Editor::Draw);
    for (const int32_t opened : {1, 2}) {
        plugin.GetParameterNotifier().Start();
        EXPECT_EQ(editor.drawCount, opened);
        plugin.GetParameterNotifier().Stop();
        plugin.SetParameter(0, 0.25);
    }
}

// Run this under the thread sanitizer, too, and with --gtest_repeat=60 for a minute.
TEST(RParameterNotifier, WorksWhileEverythingMoves) {
    constexpr int32_t described = 3;  // the numbers after those of the stub's parameters
    constexpr int32_t shapes = 4;
    RPluginParameter gain{.name = "Gain",
                          .value = RParameterValue::MakeFloat(0, 1, 0.5, &RUnit::SqrtVolume),
                          .sound = {.isInterpolated = true}};
    RSignalGenerator generator;
    RADSR adsr;
    RADSR::PlayState note;
    StubPlugin plugin;
    RHostParameters& parameters = plugin.GetParameters();
    parameters.Add(gain);
    parameters.Add(RMakeShapeParameters(generator, plugin.dataLock, "LFO 1 - Shape"));
    parameters.Add(RMakeStepValueParameters(generator, plugin.dataLock, "LFO 1 - Shape"));
    parameters.Add(RMakeADSRParameters(adsr, plugin.dataLock, "LFO 1 - Envelope"));
    parameters.Arrange(false);
    plugin.InitProcessing();
    plugin.effect = [&](const float* const* inputs, float* const* outputs, int32_t frames) {
        generator.UpdateIfPending();
        adsr.UpdateIfPending();
        for (int32_t frame = 0; frame < frames; frame += 32) {
            const double phase = frame / static_cast<double>(frames);
            plugin.ModulateParameter(described, (1 + generator.GetValue(phase)) / 2);
            plugin.ModulateParameter(shapes + 2, adsr.Step(note, 32));
        }
        const auto [from, to] = gain.value.NextRamp();
        for (int32_t frame = 0; frame < frames; ++frame)
            outputs[0][frame] = inputs[0][frame] * static_cast<float>(std::lerp(from, to, 0.5));
    };

    GuiThread gui(plugin);
    const std::jthread host = Repeat([&](int32_t round) {
        const int32_t number = round % plugin.GetParameterCount();
        plugin.SetParameter(number, round % 101 / 100.0);
        const double value = plugin.GetParameter(number);
        EXPECT_TRUE(value >= 0 && value <= 1) << plugin.GetParameterID(number);
        plugin.ParseParameterValueName(number, plugin.GetParameterValueName(number));
    });
    const Sound sound = MakeSine(1024);
    for (const Clock::time_point start = Clock::now();
         CountMilliseconds(start) < 1000 || gui.drawCount < 10;) {
        gui.isEditorOpen = std::fmod(CountMilliseconds(start), 500) < 400;
        for (const float sample : plugin.Play(sound, 700))
            ASSERT_LE(std::abs(sample), 1);
    }
}

}  // namespace
