#include "foundation/REventLockGuard.h"

#include <atomic>

static std::atomic<RSynchronizer*>& CurrentLock() {
    static RLock lock;
    static std::atomic<RSynchronizer*> current = &lock;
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
