// Counts what the test program allocates.
#include <cstdint>
#include <cstdlib>
#include <new>

int64_t allocationCount = 0;

void* operator new(size_t size) {
    ++allocationCount;
    if (void* const memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}
