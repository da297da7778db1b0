#include "module/RReadOnce.h"

namespace {

thread_local RReadOnce* present = nullptr;

}  // namespace

// One within another leaves it to that.
RReadOnce::RReadOnce() noexcept : isOuter(!present) {
    if (isOuter) present = this;
}

RReadOnce::~RReadOnce() {
    if (isOuter) present = nullptr;
}

RReadOnce* RReadOnce::GetPresent() noexcept {
    return present;
}

void RReadOnce::Forget() {
    if (!present) return;
    present->files.clear();
    present->folders.clear();
}
