#include "foundation/threads/RSynchronizerLock.h"

#include "foundation/RException.h"

RSynchronizerLock::RSynchronizerLock(RSynchronizer* lock, int32_t timeoutMilliseconds) : held(lock) {
    if (lock && lock->Lock(timeoutMilliseconds) != 0) throw RException("Could not acquire mutex.");
}
