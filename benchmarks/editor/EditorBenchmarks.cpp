// The time to open and paint the editor, and the CPU time that it needs while it shows sound. There is no
// rival. The goals are 50 ms for the first editor of a process, 20 ms for that of another plug-in, 10 ms for
// opening the same one again, and 2 ms for each second of sound.
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "Vst3Host.h"
#include "gui/system/ROffscreenWindowSystem.h"
#include "gui/system/RWindows.h"
#include "hosts/vst3/RPluginFactory.h"
#include "module/RModule.h"
#include "module/RModuleReference.h"

namespace {

constexpr int32_t block = 480;  // 10 ms

struct Plugin {
    Plugin() { host.Start(48'000, block); }

    void OpenEditor() {
        host.OpenEditor(&window);
        GetUser().Settle();
    }
    // Two beats per second, so that the meters never rest.
    void Play() {
        loudness = loudness > 0.01f ? loudness * 0.91f : 1;
        std::vector<float> sound(block, loudness);
        host.Process({sound.data(), sound.data()}, {sound.data(), sound.data()}, block);
    }
    static ROffscreenWindowSystem& GetUser() {
        return static_cast<ROffscreenWindowSystem&>(RWindows::GetSystem());
    }

    Vst3Host host{GetPluginFactory()};
    int window = 0;
    float loudness = 1;
};

// Measures the first editor of the process, so this has to run first.
void FirstEditor(benchmark::State& run) {
    const RModuleReference module;
    RGetModule()->windows = std::make_shared<RWindows>(std::make_unique<ROffscreenWindowSystem>());
    Plugin plugin;
    for (auto _ : run)
        plugin.OpenEditor();
}
BENCHMARK(FirstEditor)->Iterations(1)->Unit(benchmark::kMillisecond);

class Editors : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override {
        module = std::make_unique<RModuleReference>();
        RGetModule()->windows = std::make_shared<RWindows>(std::make_unique<ROffscreenWindowSystem>());
        first = std::make_unique<Plugin>();
        first->OpenEditor();
    }
    void TearDown(benchmark::State&) override {
        first.reset();
        module.reset();
    }

protected:
    std::unique_ptr<RModuleReference> module;
    std::unique_ptr<Plugin> first;
};

BENCHMARK_DEFINE_F(Editors, OfAnotherPlugin)(benchmark::State& run) {
    std::vector<std::unique_ptr<Plugin>> others;
    for (auto _ : run) {
        run.PauseTiming();
        others.push_back(std::make_unique<Plugin>());
        run.ResumeTiming();
        others.back()->OpenEditor();
    }
}
BENCHMARK_REGISTER_F(Editors, OfAnotherPlugin)->Iterations(20)->Unit(benchmark::kMillisecond);

BENCHMARK_DEFINE_F(Editors, OpenAgain)(benchmark::State& run) {
    for (auto _ : run) {
        run.PauseTiming();
        first->host.CloseEditor();
        run.ResumeTiming();
        first->OpenEditor();
    }
}
BENCHMARK_REGISTER_F(Editors, OpenAgain)->Unit(benchmark::kMillisecond);

BENCHMARK_DEFINE_F(Editors, ShowASecondOfSound)(benchmark::State& run) {
    for (auto _ : run)
        for (int32_t time = 0; time < 1000; time += 10) {
            run.PauseTiming();
            first->Play();
            run.ResumeTiming();
            Plugin::GetUser().Advance(10);
            Plugin::GetUser().Settle();
        }
}
BENCHMARK_REGISTER_F(Editors, ShowASecondOfSound)->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace
