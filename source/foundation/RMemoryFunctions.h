#pragma once

#include <cstdint>

// The allocation functions that this library shares with other libraries of the same maker. A library
// that loads this one may replace the whole table, and this one passes the table on to the libraries
// that it loads. Don't change the layout: those libraries rely on it. The classes in this library use
// new and std::vector instead.
struct RMemoryFunctions {
    void* (*allocate)(uint64_t size);
    void (*release)(void* block);
    void* (*reallocate)(void* block, uint64_t size);
    void (*reserved[2])();

    // The initial functions. On failure they throw "Out of memory."; a block that could not grow stays valid.
    static void* Allocate(uint64_t size);
    static void Release(void* block);
    static void* Reallocate(void* block, uint64_t size);

    static RMemoryFunctions shared;
};
