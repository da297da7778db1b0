#include "gui/system/RWindowsCall.h"

#include <atomic>

#include "gui/system/RWindows.h"
#include "platform/RLock.h"
#include "platform/RSystemThread.h"

namespace {

struct Turn {
    RLock lock;
    std::atomic<uint64_t> owner = 0;  // the thread that holds the lock
    int32_t depth = 0;                // how many times it holds the lock

    bool Take(int32_t patienceMilliseconds) noexcept {
        for (int32_t waited = 0; lock.Lock(0) != 0; ++waited) {
            if (waited >= patienceMilliseconds) return false;
            RWindowSystem::AnswerOtherThreads();
        }
        owner = RGetThreadId();
        ++depth;
        return true;
    }
    void Give() noexcept {
        if (owner != RGetThreadId()) return;  // this call had to continue without the lock
        if (--depth == 0) owner = 0;
        lock.Unlock();
    }
};

// Never deleted, because at the end of a process, windows may be destroyed later than static objects.
Turn& GetTurn() {
    static Turn& turn = *new Turn;
    return turn;
}

}  // namespace

RWindowsCall::RWindowsCall(int32_t patienceMilliseconds) : hasTurn(GetTurn().Take(patienceMilliseconds)) {
    if (RWindows::Exist()) shared = RWindows::Get().keeper.lock();
}

RWindowsCall::~RWindowsCall() {
    shared.reset();
    if (hasTurn) GetTurn().Give();
}

RWindowsCall::Pause::Pause() noexcept {
    Turn& turn = GetTurn();
    if (turn.owner != RGetThreadId()) return;
    for (depth = turn.depth; turn.depth > 0;)
        turn.Give();
}

RWindowsCall::Pause::~Pause() {
    while (depth > 0 && GetTurn().Take(usualPatience))
        --depth;
}
