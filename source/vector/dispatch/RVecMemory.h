#pragma once
#include <cstddef>
#include <cstdint>

// Allocates memory for the states, contexts and buffers of the vector library. It is aligned to 32 bytes and
// not cleared. Returns null if `bytes` is below 1 or there is no memory left.
void* RVecAlloc(int64_t bytes);
void RVecFree(void* block);  // null is ignored

// The functions that allocate and free the memory: malloc and free, unless a test simulates a lack of memory.
struct RVecAllocatorHooks {
    void* (*allocate)(size_t bytes);
    void (*free)(void* block);
};
extern RVecAllocatorHooks RVecAllocator;
