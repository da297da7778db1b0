#pragma once

#include "platform/RLock.h"

// Holds the global lock for the connections and queues of all events. A thread never calls a handler while it
// holds this lock.
class [[nodiscard]] REventLockGuard {
public:
    REventLockGuard();
    ~REventLockGuard() { Release(); }
    REventLockGuard(const REventLockGuard&) = delete;
    REventLockGuard& operator=(const REventLockGuard&) = delete;

    void Release();  // releases the lock before the end of the scope

    // Replaces the lock by one that another library shares with us. Call this before any event is in use.
    static void UseLock(RSynchronizer& lock);
    static RSynchronizer& GetLock();

private:
    RSynchronizer* held;  // the lock that was taken; UseLock may have set another one since
};
