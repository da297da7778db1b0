#include "foundation/RMemoryFunctions.h"

#include <cstdlib>

#include "foundation/RThrow.h"

static_assert(sizeof(RMemoryFunctions) == 5 * sizeof(void*));

namespace {

void Nothing() {}

void* ExpectBlock(void* block) {
    if (!block) RThrow("Out of memory.");
    return block;
}

}  // namespace

RMemoryFunctions RMemoryFunctions::shared{Allocate, Release, Reallocate, {Nothing, Nothing}};

void* RMemoryFunctions::Allocate(uint64_t size) {
    return ExpectBlock(std::malloc(size));
}

void RMemoryFunctions::Release(void* block) {
    if (!block) throw RException("NULL cannot be released.");
    std::free(block);
}

void* RMemoryFunctions::Reallocate(void* block, uint64_t size) {
    if (size == 0) {
        if (block) shared.release(block);
        return nullptr;
    }
    return block ? ExpectBlock(std::realloc(block, size)) : shared.allocate(size);
}
