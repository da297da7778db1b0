#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <numeric>
#include <string>

// Like Compare, for work with load peaks. Each call handles a block of `frames`, and the load repeats after
// `period` blocks. On stage, the slowest of these blocks counts, so this is also reported in microseconds.
template <int period, class Ours, class Theirs>
void CompareBlocks(benchmark::State& run, const std::string& rival, Ours ours, Theirs theirs, double frames) {
    using Times = std::array<double, period>;  // the fastest run of each block, in ns
    const auto measure = [](auto& work, Times& fastest) {
        for (int i = 0; i < period; ++i)
            work();  // fills the cache again after the rival's run
        for (double& best : fastest) {
            const auto start = std::chrono::steady_clock::now();
            work();
            const std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
            best = std::min(best, time.count());
        }
    };
    Times ourTimes, theirTimes;
    ourTimes.fill(1e12);
    theirTimes.fill(1e12);
    for (auto _ : run) {
        measure(ours, ourTimes);
        measure(theirs, theirTimes);
    }

    const auto report = [&](const std::string& name, const Times& times) {
        const double perFrame = std::accumulate(times.begin(), times.end(), 0.0) / period / frames;
        run.counters[name + " ns"] = perFrame;
        run.counters[name + " dearest us"] = *std::max_element(times.begin(), times.end()) / 1'000;
        return perFrame;
    };
    run.counters["ratio"] = report("ours", ourTimes) / report(rival, theirTimes);
}
