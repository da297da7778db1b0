#pragma once

#include <cstdint>

// The table of allocation functions that this module shares with libraries beside it: a loader may replace it
// as a whole, and it is handed on to what this module loads. The module's own classes use new and
// std::vector. Its layout is what those libraries see.
struct RMemoryFunctions {
    void* (*allocate)(uint64_t size);
    void (*release)(void* block);
    void* (*reallocate)(void* block, uint64_t size);
    void (*reserved[2])();

    // What the table begins with. Failing throws "Out of memory."; a block that could not grow stays valid.
    static void* Allocate(uint64_t size);
    static void Release(void* block);
    static void* Reallocate(void* block, uint64_t size);

    static RMemoryFunctions shared;
};
