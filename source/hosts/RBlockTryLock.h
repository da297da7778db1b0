#pragma once

#include <atomic>
#include <cstdint>

#include "platform/RSystemThread.h"

// Lets only one thread at a time process sound with a plug-in. Some hosts start to render while they are
// still playing. A thread that calls during another one's block doesn't get the lock, and no thread has to
// wait.
//
//     const RBlockTryLock lock(blockOwner);
//     if (!lock) return Silence();
class [[nodiscard]] RBlockTryLock {
public:
    using Owner = std::atomic<uint64_t>;  // id of the thread that holds the lock; 0: none

    explicit RBlockTryLock(Owner& owner) noexcept : blockOwner(owner) {
        uint64_t none = 0;
        isLocked = blockOwner.compare_exchange_strong(none, RGetThreadId());
    }
    ~RBlockTryLock() {
        if (isLocked) blockOwner = 0;
    }
    RBlockTryLock(const RBlockTryLock&) = delete;
    RBlockTryLock& operator=(const RBlockTryLock&) = delete;

    explicit operator bool() const noexcept { return isLocked; }

private:
    Owner& blockOwner;
    bool isLocked = false;
};
