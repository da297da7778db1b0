#include "vector/dispatch/RVecMemory.h"

#include <cstdlib>

RVecAllocatorHooks RVecAllocator{std::malloc, std::free};

namespace {
constexpr size_t alignment = 32;
}

// The address that the allocator returned is stored directly in front of the aligned block.
void* RVecAlloc(int64_t bytes) {
    if (bytes < 1) return nullptr;
    void* const raw = RVecAllocator.allocate(size_t(bytes) + sizeof(void*) + alignment);
    if (!raw) return nullptr;
    const uintptr_t lowest = reinterpret_cast<uintptr_t>(raw) + sizeof(void*);
    void** const block = reinterpret_cast<void**>((lowest + alignment - 1) / alignment * alignment);
    block[-1] = raw;
    return block;
}

void RVecFree(void* block) {
    if (block) RVecAllocator.free(static_cast<void**>(block)[-1]);
}
