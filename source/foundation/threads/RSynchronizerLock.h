#pragma once

#include <cstdint>
#include <mutex>

#include "platform/RLock.h"

// Holds a lock for the duration of a scope:
//   const RSynchronizerLock guard(lock);
// Code that must not wait tries to take the lock:
//   if (const auto held = RSynchronizerLock::Try(gate)) ...
class [[nodiscard]] RSynchronizerLock {
public:
    explicit RSynchronizerLock(RSynchronizer& lock, int32_t timeoutMilliseconds = -1)
        : RSynchronizerLock(&lock, timeoutMilliseconds) {}
    explicit RSynchronizerLock(RSynchronizer* lock, int32_t timeoutMilliseconds = -1);  // null: holds nothing
    static RSynchronizerLock Try(RSynchronizer& lock) {
        return {lock.Lock(0) == 0 ? &lock : nullptr, std::adopt_lock};
    }
    ~RSynchronizerLock() {
        if (held) held->Unlock();
    }
    RSynchronizerLock(const RSynchronizerLock&) = delete;
    RSynchronizerLock& operator=(const RSynchronizerLock&) = delete;

    explicit operator bool() const noexcept { return held; }

private:
    RSynchronizerLock(RSynchronizer* lock, std::adopt_lock_t) : held(lock) {}

    RSynchronizer* held;
};

// Returns a copy of a value that other threads change with this lock held, for work that takes too long to
// hold the lock, such as saving.
template <class Value>
Value RCopyLocked(const Value& value, RSynchronizer* lock) {
    const RSynchronizerLock guard(lock);
    return value;
}
