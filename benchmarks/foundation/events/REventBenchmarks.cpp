// Posting and delivering an event, with a goal below 200 ns. The rival is the simplest solution: closures in
// a queue with a mutex, which don't know when their targets are deleted.
#include <functional>
#include <mutex>
#include <queue>

#include "Compare.h"
#include "foundation/events/REvent.h"

namespace {

constexpr int postsPerCall = 1'000;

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
            guard.unlock();
            call();
        }
    }

private:
    std::mutex mutex;
    std::queue<std::function<void()>> calls;
};

void PostAndDispatch(benchmark::State& run) {
    Counter counter;
    REvent<ROnItemParams<int>> event;
    event.Connect(&counter, &Counter::OnItem);
    SimpleQueue queue;
    Compare(
        run, "queue of closures",
        [&] {
            for (int i = 0; i < postsPerCall; ++i)
                event.Post({{}, i});
            REventProcessor::GetGlobal().ProcessEvents();
        },
        [&] {
            for (int i = 0; i < postsPerCall; ++i)
                queue.Post([&counter, params = ROnItemParams<int>{{}, i}] { counter.OnItem(params); });
            queue.Run();
        },
        postsPerCall);
    benchmark::DoNotOptimize(counter.sum);
}

}  // namespace

BENCHMARK(PostAndDispatch);
