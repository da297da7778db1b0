#include "gui/system/RGUILock.h"

#include <atomic>

#include "gui/system/RWindows.h"
#include "platform/RLock.h"
#include "platform/RSystemThread.h"

namespace {

struct ThreadLock {
    RLock lock;
    std::atomic<uint64_t> owner = 0;  // the thread that holds the lock
    int32_t depth = 0;                // how many times it holds the lock

    bool Acquire(int32_t timeoutMilliseconds) noexcept {
        for (int32_t waited = 0; lock.Lock(0) != 0; ++waited) {
            if (waited >= timeoutMilliseconds) return false;
            RWindowSystem::AnswerOtherThreads();
        }
        owner = RGetThreadId();
        ++depth;
        return true;
    }
    void Release() noexcept {
        if (owner != RGetThreadId()) return;  // this call had to continue without the lock
        if (--depth == 0) owner = 0;
        lock.Unlock();
    }
};

// Never deleted, because at the end of a process, windows may be destroyed later than static objects.
ThreadLock& GetThreadLock() {
    static ThreadLock& threadLock = *new ThreadLock;
    return threadLock;
}

}  // namespace

RGUILock::RGUILock(int32_t timeoutMilliseconds) : isLocked(GetThreadLock().Acquire(timeoutMilliseconds)) {
    if (RWindows::Exist()) shared = RWindows::Get().keepAlive.lock();
}

RGUILock::~RGUILock() {
    shared.reset();
    if (isLocked) GetThreadLock().Release();
}

RGUILock::Pause::Pause() noexcept {
    ThreadLock& threadLock = GetThreadLock();
    for (; threadLock.owner == RGetThreadId(); ++depth)
        threadLock.Release();
}

RGUILock::Pause::~Pause() {
    while (depth > 0 && GetThreadLock().Acquire(defaultTimeoutMilliseconds))
        --depth;
}
