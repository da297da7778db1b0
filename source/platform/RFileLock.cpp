#include "platform/RFileLock.h"

#include <chrono>

#include "platform/RSystemThread.h"

int32_t RFileLock::Lock(int32_t timeoutMilliseconds) {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    while (Try() == Attempt::Busy) {
        const bool isOver = Clock::now() - start >= std::chrono::milliseconds(timeoutMilliseconds);
        if (timeoutMilliseconds >= 0 && isOver) return 1;
        RSleep(2);
    }
    return 0;
}
