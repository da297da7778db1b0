#include "foundation/threads/RSynchronizationObject.h"

#include <chrono>

#include "foundation/RException.h"
#include "platform/RSystemThread.h"

static constexpr int32_t accessBits = (1 << 28) - 1;

int32_t RSynchronizationObject::Acquire(int32_t mode, int32_t timeoutMilliseconds) {
    const int32_t access = mode & accessBits;
    std::unique_lock guard(mutex);
    BeginWait(access);
    ++waitingCount;
    const auto isGranted = [&] { return CanAcquire(access); };
    bool success = true;
    if (timeoutMilliseconds < 0)
        changed.wait(guard, isGranted);
    else
        success = changed.wait_for(guard, std::chrono::milliseconds(timeoutMilliseconds), isGranted);
    --waitingCount;
    if (success) Take(access);
    EndWait(success, access);
    // Other threads may have waited only because of this request.
    if (!success) changed.notify_all();
    return success ? 0 : 1;
}

void RSynchronizationObject::ReleaseMode(int32_t mode) {
    std::unique_lock guard(mutex);
    const bool isFree = Release(mode & accessBits);
    if (waitingCount == 0) return;
    changed.notify_all();
    guard.unlock();
    if (isFree && !(mode & keepProcessor)) RYield();
}

RSynchronizationObjectLock::RSynchronizationObjectLock(RSynchronizationObject* object, int32_t accessMode,
                                                       int32_t timeoutMilliseconds)
    : held(object), mode(accessMode) {
    if (object && object->Acquire(accessMode, timeoutMilliseconds) != 0)
        throw RException("Could not acquire emulated synchronization object.");
}
