#include "module/RPreferencesCache.h"

namespace {

thread_local RPreferencesCache* current = nullptr;

}  // namespace

// If there is an outer object already, that one does the work.
RPreferencesCache::RPreferencesCache() noexcept : isOutermost(!current) {
    if (isOutermost) current = this;
}

RPreferencesCache::~RPreferencesCache() {
    if (isOutermost) current = nullptr;
}

RPreferencesCache* RPreferencesCache::GetCurrent() noexcept {
    return current;
}

void RPreferencesCache::Forget() {
    if (!current) return;
    current->files.clear();
    current->folders.clear();
}
