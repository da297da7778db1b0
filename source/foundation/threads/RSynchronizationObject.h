#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

#include "foundation/RObject.h"

// A lock whose rule is code: a subclass says when a request may be granted, this class lets threads wait
// for it. All rule operations run under the inner mutex.
class RSynchronizationObject : public RObject {
public:
    // An access mode of the subclass, and with this bit set, a hint: the releasing thread has more to do and
    // does not stand back for those who wait.
    static constexpr int32_t keepProcessor = 1 << 30;

    // Waits up to `timeoutMilliseconds`, -1 without limit. Gives 0 when it is held, else 1.
    int32_t Acquire(int32_t mode, int32_t timeoutMilliseconds);
    void ReleaseMode(int32_t mode);

protected:
    virtual void BeginWait(int32_t /*access*/) {}
    virtual bool CanAcquire(int32_t access) = 0;
    virtual void Take(int32_t /*access*/) {}
    virtual void EndWait(bool /*success*/, int32_t /*access*/) {}
    virtual bool Release(int32_t /*access*/) { return false; }  // true: nobody holds it any more

private:
    std::mutex mutex;
    std::condition_variable changed;
    int32_t waiting = 0;
};

// Holds such a lock for a scope. Without one (null) it does nothing.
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
