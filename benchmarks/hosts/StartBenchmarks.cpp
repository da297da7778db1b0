// The time from a host's first call to the first block of sound, and the memory that a plug-in needs. There
// is no rival. The goals are 50 ms for the first plug-in of a process, 5 ms for each further one, and 2.1 MB.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <memory>
#include <vector>

#include "Vst2Host.h"
#include "Vst3Host.h"
#include "hosts/vst2/VSTPluginMain.h"
#include "hosts/vst3/RPluginFactory.h"

namespace {

constexpr int32_t pluginCount = 40;  // in a large song

std::unique_ptr<PluginHost> Open(bool isVst3) {
    if (isVst3) return std::make_unique<Vst3Host>(GetPluginFactory());
    return std::make_unique<Vst2Host>(VSTPluginMain);
}

std::unique_ptr<PluginHost> Start(bool isVst3) {
    auto host = Open(isVst3);
    host->Start(48000, 512);
    std::vector<float> sound(512, 0.1f);
    host->Process({sound.data(), sound.data()}, {sound.data(), sound.data()}, 512);
    return host;
}

// Measures the first plug-in of the process, so this has to run first.
void FirstPlugin(benchmark::State& run) {
    for (auto _ : run)
        benchmark::DoNotOptimize(Start(true));
}
BENCHMARK(FirstPlugin)->Iterations(1)->Unit(benchmark::kMillisecond);

void FurtherPlugin(benchmark::State& run) {
    const auto first = Start(true);
    std::vector<std::unique_ptr<PluginHost>> hosts;
    // Use the memory once first. On virtual machines new memory is slow, and only the first row would pay.
    for (int32_t count = 0; count < pluginCount; ++count)
        hosts.push_back(Start(true));
    hosts.clear();
    const size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
    for (auto _ : run)
        hosts.push_back(Start(run.range(0)));
    const size_t after = mallinfo2().uordblks + mallinfo2().hblkhd;
    run.counters["MB"] = static_cast<double>(after - before) / 1e6 / static_cast<double>(hosts.size());
}
BENCHMARK(FurtherPlugin)
    ->Arg(0)
    ->Arg(1)
    ->ArgName("vst3")
    ->Iterations(pluginCount)
    ->Unit(benchmark::kMillisecond);

void SaveState(benchmark::State& run) {
    const auto host = Start(true);
    size_t size = 0;
    for (auto _ : run)
        size = host->SaveState().size();
    run.counters["kB"] = static_cast<double>(size) / 1e3;
}
BENCHMARK(SaveState)->Unit(benchmark::kMillisecond);

}  // namespace
