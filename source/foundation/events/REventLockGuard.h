#pragma once

#include "platform/RLock.h"

// Holds the one lock that guards all connections and queues of events. No handler runs while it is held.
class [[nodiscard]] REventLockGuard {
public:
    REventLockGuard();
    ~REventLockGuard() { Release(); }
    REventLockGuard(const REventLockGuard&) = delete;
    REventLockGuard& operator=(const REventLockGuard&) = delete;

    void Release();  // earlier than at the end of the scope

    // Another library may bring the lock that it shares with us, before any event is in use.
    static void UseLock(RSynchronizer& lock);
    static RSynchronizer& GetLock();

private:
    RSynchronizer* held;  // not necessarily the lock that is in use when the guard ends
};
