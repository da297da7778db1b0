#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <string>

// Measures our work beside a rival's that does the same, and reports the nanoseconds for each of the `units`
// (samples, frames, events) that one call handles, with the ratio of our time to theirs:
//
//     Compare(run, "snprintf", [&] { ... }, [&] { ... });
//
// Both take turns, and the fastest turn of each counts: the others were disturbed.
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
    // A turn long enough for the clock.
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
