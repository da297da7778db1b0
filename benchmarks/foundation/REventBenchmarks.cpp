// Posting an event and delivering it (the goal is below 200 ns), beside what one would write first: closures
// in a queue under a mutex, which know nothing of targets that die.
#include <benchmark/benchmark.h>

#include <chrono>
#include <functional>
#include <mutex>
#include <queue>

#include "foundation/REvent.h"

namespace {

// Times two ways to bring 1,000 numbers to the same Counter: REvent with its global processor, and
// closures in SimpleQueue. Each iteration runs one after the other, and the counters at the end
// show the time per event and the ratio of both.
constexpr int postsPerRun = 1'000;

struct Counter : REventTarget {
    void OnItem(const ROnItemParams<int>& params) { sum += params.item; }
    int64_t sum = 0;
};

class SimpleQueue {
public:
    void Post(std::function<void()> call) {
        const std::lock_guard guard(mutex);
        calls.push(std::move(call));
    }
    void Run() {
        for (;;) {
            std::unique_lock guard(mutex);
            if (calls.empty()) return;
            const auto call = std::move(calls.front());
            calls.pop();
            // The mutex isn't recursive, so a closure that posts another one would block if the
            // lock were still held during the call.
            guard.unlock();
            call();
        }
    }

private:
    std::mutex mutex;
    std::queue<std::function<void()>> calls;
};

void PostAndDispatch(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    Counter counter;
    REvent<ROnItemParams<int>> event;
    event.Connect(&counter, &Counter::OnItem);
    SimpleQueue queue;
    std::chrono::duration<double> ours{}, simple{};
    for (auto _ : state) {
        const auto start = Clock::now();
        for (int i = 0; i < postsPerRun; ++i)
            event.Post({{}, i});
        REventProcessor::GetGlobal().ProcessEvents();
        const auto middle = Clock::now();
        for (int i = 0; i < postsPerRun; ++i)
            queue.Post([&counter, params = ROnItemParams<int>{{}, i}] { counter.OnItem(params); });
        queue.Run();
        ours += middle - start;
        simple += Clock::now() - middle;
        // Only the time of REvent is reported, so the queue affects neither the time column nor
        // the number of iterations.
        state.SetIterationTime(std::chrono::duration<double>(middle - start).count());
    }
    benchmark::DoNotOptimize(counter.sum);
    // The sum covers all iterations. For example, 0.02 s in 100 iterations are 200 ns per event.
    state.counters["ns per event"] =
        ours.count() / postsPerRun / static_cast<double>(state.iterations()) * 1e9;
    state.counters["ratio to a queue of closures"] = ours / simple;
}

}  // namespace

BENCHMARK(PostAndDispatch)->UseManualTime();
