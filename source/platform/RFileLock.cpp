#include "platform/RFileLock.h"

#include "platform/RClock.h"
#include "platform/RSystemThread.h"

int32_t RFileLock::Lock(int32_t timeoutMilliseconds) {
    const int64_t start = RClock::GetMilliseconds();
    while (Try() == Attempt::Busy) {
        const bool isOver = RClock::GetMilliseconds() - start >= timeoutMilliseconds;
        if (timeoutMilliseconds >= 0 && isOver) return 1;
        RSleep(2);
    }
    return 0;
}
