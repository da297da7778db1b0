#include "AllocationCount.h"

#include <cstdlib>
#include <new>

#ifdef _WIN32
#include <malloc.h>
#endif

std::atomic<int64_t> allocationCount = 0;
thread_local int64_t allocationsUntilRefusal = -1;

static bool IsGranted() {
    ++allocationCount;
    return allocationsUntilRefusal < 0 || allocationsUntilRefusal-- > 0;
}

void* operator new(size_t size) {
    void* const memory = IsGranted() ? std::malloc(size) : nullptr;
    if (memory) return memory;
    throw std::bad_alloc();
}
void* operator new(size_t size, const std::nothrow_t&) noexcept {
    return IsGranted() ? std::malloc(size) : nullptr;
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

// For types with more than the default alignment.
void* operator new(size_t size, std::align_val_t alignment) {
    if (!IsGranted()) throw std::bad_alloc();
    const auto bytes = static_cast<size_t>(alignment);
#ifdef _WIN32
    void* const memory = _aligned_malloc(size, bytes);
#else
    void* const memory = std::aligned_alloc(bytes, (size + bytes - 1) / bytes * bytes);
#endif
    if (memory) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory, std::align_val_t) noexcept {
#ifdef _WIN32
    _aligned_free(memory);
#else
    std::free(memory);
#endif
}
void operator delete(void* memory, size_t, std::align_val_t alignment) noexcept {
    operator delete(memory, alignment);
}
