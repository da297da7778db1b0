#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

#include "foundation/RObject.h"

// Base class for locks with special rules: a subclass decides when a request is granted, and this class lets
// threads wait until then. The virtual functions are called with the inner mutex held.
class RSynchronizationObject : public RObject {
public:
    // Combine this flag with the access mode of the subclass if the releasing thread has more to do. Without
    // it, the thread yields the processor to the threads that wait for the lock.
    static constexpr int32_t keepProcessor = 1 << 30;

    // Waits up to `timeoutMilliseconds` (-1: no limit). Returns 0 if the caller now holds the lock, else 1.
    int32_t Acquire(int32_t mode, int32_t timeoutMilliseconds);
    void ReleaseMode(int32_t mode);

protected:
    virtual void BeginWait(int32_t /*access*/) {}
    virtual bool CanAcquire(int32_t access) = 0;
    virtual void Take(int32_t /*access*/) {}
    virtual void EndWait(bool /*success*/, int32_t /*access*/) {}
    virtual bool Release(int32_t /*access*/) { return false; }  // true: nobody holds the lock any more

private:
    std::mutex mutex;
    std::condition_variable changed;
    int32_t waitingCount = 0;
};

// Holds an RSynchronizationObject for the duration of a scope. Does nothing if `object` is null.
class [[nodiscard]] RSynchronizationObjectLock {
public:
    RSynchronizationObjectLock(RSynchronizationObject* object, int32_t mode,
                               int32_t timeoutMilliseconds = -1);
    ~RSynchronizationObjectLock() {
        if (held) held->ReleaseMode(mode);
    }
    RSynchronizationObjectLock(const RSynchronizationObjectLock&) = delete;
    RSynchronizationObjectLock& operator=(const RSynchronizationObjectLock&) = delete;

private:
    RSynchronizationObject* held;
    int32_t mode;
};
