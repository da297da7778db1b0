#include <benchmark/benchmark.h>

#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <memory>
#include <mutex>
#include <thread>

#include "foundation/RFormatter.h"
#include "foundation/RString.h"

namespace {

// Runs both in turns, so that what else the machine does hits both, and shows how much longer ours takes.
template <class Ours, class Reference>
void Compare(benchmark::State& state, const Ours& ours, const Reference& reference) {
    const auto measure = [](const auto& work) {
        const auto start = std::chrono::steady_clock::now();
        for (int round = 0; round < 1000; ++round)
            work();
        return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start).count() /
               1000;
    };
    double oursTime = 0.0;
    double referenceTime = 0.0;
    for (auto _ : state) {
        oursTime += measure(ours);
        referenceTime += measure(reference);
    }
    state.counters["ns"] = benchmark::Counter(oursTime, benchmark::Counter::kAvgIterations);
    state.counters["reference_ns"] = benchmark::Counter(referenceTime, benchmark::Counter::kAvgIterations);
    state.counters["ratio"] = oursTime / referenceTime;
}

// The goal is 1.5 at most. A second thread runs meanwhile, as in every host: without one the standard library
// counts without atomic operations.
void CopyAgainstSharedPtr(benchmark::State& state) {
    std::mutex mutex;
    std::condition_variable_any never;
    const std::jthread other([&](const std::stop_token& stop) {
        std::unique_lock lock(mutex);
        never.wait(lock, stop, [] { return false; });
    });
    const RString text = RString::FromCText("Delay time");
    const auto pointer = std::make_shared<std::string>("Delay time");
    Compare(
        state,
        [&] {
            RString copy = text;
            benchmark::DoNotOptimize(copy);
        },
        [&] {
            std::shared_ptr<std::string> copy = pointer;
            benchmark::DoNotOptimize(copy);
        });
}
BENCHMARK(CopyAgainstSharedPtr);

// The goal is 2 at most.
void FormatAgainstSnprintf(benchmark::State& state) {
    double decibels = -60.0;
    const auto next = [&] { return decibels = decibels < 6.0 ? decibels + 0.37 : -60.0; };
    Compare(
        state, [&] { benchmark::DoNotOptimize(RFormat("{0;.2} dB", next())); },
        [&] {
            char buffer[64];
            std::snprintf(buffer, sizeof buffer, "%.2f dB", next());
            benchmark::DoNotOptimize(buffer);
        });
}
BENCHMARK(FormatAgainstSnprintf);

}  // namespace
