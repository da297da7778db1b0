#pragma once

#include <atomic>
#include <cstdint>

// Counts the memory requests of the test program, because code that runs on the audio thread must not
// allocate. Available to test programs that link allocation_count.
extern std::atomic<int64_t> allocationCount;

// The number of memory requests that the current thread is still granted; the next one fails. A negative
// number means no limit, which is also the state after a failed request.
extern thread_local int64_t allocationsUntilRefusal;
