// The CPU time for the windows of all four modulators while they run, each moving a setting of the next one.
// There is no rival; the goal is 10 ms for each second of sound.
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "adapter/RTalvoreAudioEffectPlugin.h"
#include "editor/modulators/RModulatorWindow.h"
#include "foundation/texts/RFormatter.h"
#include "gui/styles/RTexturedStyle.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "module/RModuleReference.h"

namespace {

// Shows one offscreen window per modulator and measures how long they take to follow running
// sound. Start links the modulators in a ring and switches them on. FourModulatorWindows then
// alternates Play, which runs the plugin while the timer is paused, with the timed refresh and
// repaint of all windows. Each pass handles 48,000 / 20 = 2,400 frames, so the 20 passes of an
// iteration make up one second of sound.
constexpr int32_t rate = 48'000;
constexpr int32_t refreshesPerSecond = 20;  // as RParameterNotifier does it

void Start(RTalvoreAudioEffectPlugin& plugin) {
    plugin.SetSampleRate(rate);
    plugin.SetChannelCounts(2, 2);
    plugin.InitProcessing();
    RModulation& modulation = plugin.GetModulation();
    modulation.Change([&] {
        for (int32_t index = 0; index < RModulation::modulatorCount; ++index) {
            RLFO& modulator = modulation.modulators[static_cast<size_t>(index)];
            // The remainder closes the ring. With four modulators, index 0 moves the frequency of
            // LFO 2, and index 3 that of LFO 1.
            const RString moved =
                RFormat("LFO {0} - Frequency", (index + 1) % RModulation::modulatorCount + 1);
            modulator.SetTarget(0, plugin.GetParameters().GetNames().FindExact(moved));
            modulator[0].isEnabled = true;
            modulator.settings[RLFOSettings::Enabled].value.Set(1);
        }
    });
}

void Play(RTalvoreAudioEffectPlugin& plugin) {
    // Both channels use this one buffer for input and output, and it's static, so what the plugin
    // writes is the input of the next call.
    static std::vector<float> sound(rate / refreshesPerSecond, 0.1f);
    const float* inputs[RChannelLayout::maximalChannelCount] = {sound.data(), sound.data()};
    float* outputs[RChannelLayout::maximalChannelCount] = {sound.data(), sound.data()};
    plugin.ProcessHostBuffers(inputs, outputs, static_cast<int32_t>(sound.size()), true);
}

void FourModulatorWindows(benchmark::State& run) {
    const RModuleReference module;
    const RWindows windows{std::make_unique<ROffscreenWindowSystem>()};
    auto& user = static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    const std::unique_ptr<RTexturedStyle> style = RTexturedStyle::OpenForUser();
    RStyle::SetDefault(style.get());
    {
        // The scope ends the windows first and then the plugin, both before the default style is
        // reset and the style is deleted.
        RTalvoreAudioEffectPlugin plugin;
        Start(plugin);
        std::vector<std::unique_ptr<RModulatorWindow>> all;
        for (int32_t index = 0; index < RModulation::modulatorCount; ++index) {
            all.push_back(std::make_unique<RModulatorWindow>(nullptr, plugin, index));
            all.back()->ShowWindow();
        }
        // Whatever opening the windows has left to do is done here, outside the measured loop.
        user.Settle();
        for (auto _ : run)
            for (int32_t time = 0; time < refreshesPerSecond; ++time) {
                run.PauseTiming();
                Play(plugin);
                run.ResumeTiming();
                for (const auto& window : all)
                    window->Refresh();
                user.Settle();
            }
    }
    RStyle::SetDefault(nullptr);
}
BENCHMARK(FourModulatorWindows)->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace
