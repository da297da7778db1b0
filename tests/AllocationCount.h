#pragma once

#include <atomic>
#include <cstdint>

// How often the test program has asked for memory: what runs while sound does must not. A test program that
// links allocation_count counts.
extern std::atomic<int64_t> allocationCount;
