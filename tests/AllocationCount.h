#pragma once

#include <atomic>
#include <cstdint>

// How often the test program has asked for memory: what runs while sound does must not. A test program that
// links allocation_count counts.
extern std::atomic<int64_t> allocationCount;

// On the present thread: so many more requests are granted, and the next one is refused. Below 0 there is
// always enough, as it is again after a refusal.
extern thread_local int64_t allocationsUntilRefusal;
