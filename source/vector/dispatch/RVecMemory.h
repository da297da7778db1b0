#pragma once
#include <cstddef>
#include <cstdint>

// Blocks for the states, contexts and buffers of the vector library. They start at a multiple of 32 bytes
// and are not cleared. Null when `bytes` is below 1 or no memory is left.
void* RVecAlloc(int64_t bytes);
void RVecFree(void* block);  // null is ignored

// Where the blocks come from: malloc and free, unless a test wants to see what happens without memory.
struct RVecAllocatorHooks {
    void* (*allocate)(size_t bytes);
    void (*free)(void* block);
};
extern RVecAllocatorHooks RVecAllocator;
