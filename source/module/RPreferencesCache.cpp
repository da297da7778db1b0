#include "module/RPreferencesCache.h"

namespace {

thread_local RPreferencesCache* present = nullptr;

}  // namespace

// If there is an outer object already, that one does the work.
RPreferencesCache::RPreferencesCache() noexcept : isOuter(!present) {
    if (isOuter) present = this;
}

RPreferencesCache::~RPreferencesCache() {
    if (isOuter) present = nullptr;
}

RPreferencesCache* RPreferencesCache::GetPresent() noexcept {
    return present;
}

void RPreferencesCache::Forget() {
    if (!present) return;
    present->files.clear();
    present->folders.clear();
}
