#include "foundation/events/REventLockGuard.h"

#include <atomic>

// Never deleted: objects that are destroyed while the library is unloaded still disconnect their handlers.
static std::atomic<RSynchronizer*>& CurrentLock() {
    static std::atomic<RSynchronizer*> current = new RLock;
    return current;
}

REventLockGuard::REventLockGuard() : held(&GetLock()) {
    held->Lock(-1);
}

void REventLockGuard::Release() {
    if (held) held->Unlock();
    held = nullptr;
}

void REventLockGuard::UseLock(RSynchronizer& lock) {
    CurrentLock() = &lock;
}

RSynchronizer& REventLockGuard::GetLock() {
    return *CurrentLock();
}
