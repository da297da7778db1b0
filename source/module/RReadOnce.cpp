#include "module/RReadOnce.h"

namespace {

thread_local RReadOnce* present = nullptr;

}  // namespace

// If there is an outer object already, that one does the work.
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
