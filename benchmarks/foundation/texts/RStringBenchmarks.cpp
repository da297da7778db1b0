
#include <condition_variable>
#include <cstdio>
#include <memory>
#include <mutex>
#include <thread>

#include "Compare.h"
#include "foundation/texts/RFormatter.h"
#include "foundation/texts/RString.h"

namespace {

// The goal is a ratio of at most 1.5. A second thread is running, as in every host, because the standard
// library doesn't use atomic reference counts without one.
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
        state, "shared_ptr",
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

// The goal is a ratio of at most 2.
void FormatAgainstSnprintf(benchmark::State& state) {
    double decibels = -60.0;
    const auto next = [&] { return decibels = decibels < 6.0 ? decibels + 0.37 : -60.0; };
    Compare(
        state, "snprintf", [&] { benchmark::DoNotOptimize(RFormat("{0;.2} dB", next())); },
        [&] {
            char buffer[64];
            std::snprintf(buffer, sizeof buffer, "%.2f dB", next());
            benchmark::DoNotOptimize(buffer);
        });
}
BENCHMARK(FormatAgainstSnprintf);

}  // namespace
