#include "platform/RFileLock.h"

#include "platform/RClock.h"
#include "platform/RSystemThread.h"

int32_t RFileLock::Lock(int32_t timeoutMilliseconds) {
    const int64_t start = RClock::GetMilliseconds();
    for (Attempt attempt; (attempt = Try()) != Attempt::Done;) {
        if (attempt == Attempt::Impossible) return 2;
        const bool hasTimedOut = RClock::GetMilliseconds() - start >= timeoutMilliseconds;
        if (timeoutMilliseconds >= 0 && hasTimedOut) return 1;
        RSleep(2);
    }
    return 0;
}
