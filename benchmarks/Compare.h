#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <string>

// Compares the speed of our code with that of a rival that does the same. One call handles `units` samples,
// frames or events. Reports the nanoseconds for each of them, and the ratio of our time to the rival's:
//
//     Compare(run, "snprintf", [&] { ... }, [&] { ... });
//
// Both run alternately, and the fastest run of each counts, because the others were disturbed.
template <class Ours, class Theirs>
void Compare(benchmark::State& run, const std::string& rival, Ours ours, Theirs theirs, double units = 1) {
    int calls = 1;
    const auto measure = [&calls](auto& work) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < calls; ++i)
            work();
        benchmark::ClobberMemory();
        const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
        return time.count() / calls;
    };
    // The duration of a run in nanoseconds, long enough for the clock.
    constexpr double turn = 50'000;
    calls = static_cast<int>(std::clamp(turn / std::min(measure(ours), measure(theirs)), 1.0, 1e4));

    double ourBest = measure(ours), theirBest = measure(theirs);
    for (auto _ : run) {
        ourBest = std::min(ourBest, measure(ours));
        theirBest = std::min(theirBest, measure(theirs));
    }
    run.counters["ours ns"] = ourBest / units;
    run.counters[rival + " ns"] = theirBest / units;
    run.counters["ratio"] = ourBest / theirBest;
}
