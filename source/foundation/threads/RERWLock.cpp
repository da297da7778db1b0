#include "foundation/threads/RERWLock.h"

#include <algorithm>

#include "platform/RSystemThread.h"

RERWLock::Holds& RERWLock::GetMine() {
    const uint64_t thread = RGetThreadId();
    const auto mine = std::find_if(holds.begin(), holds.end(),
                                   [thread](const Holds& held) { return held.thread == thread; });
    return mine == holds.end() ? holds.emplace_back(Holds{thread, 0, 0}) : *mine;
}

void RERWLock::Change(int32_t access, int32_t difference) {
    Holds& mine = GetMine();
    (access == Shared ? mine.shared : mine.exclusive) += difference;
    (access == Shared ? readers : writers) += difference;
}

void RERWLock::ForgetMineIfFree() {
    Holds& mine = GetMine();
    if (mine.shared || mine.exclusive) return;
    mine = holds.back();
    holds.pop_back();
}

// Creates the thread's entry first, so that nothing can fail after a waiting writer has been counted.
void RERWLock::BeginWait(int32_t access) {
    const int32_t myReads = GetMine().shared;
    if (access == Shared) return;
    ++waitingWriters;
    readsOfWaitingWriters += myReads;
}

void RERWLock::EndWait(bool, int32_t access) {
    if (access != Shared) {
        --waitingWriters;
        readsOfWaitingWriters -= GetMine().shared;
    }
    ForgetMineIfFree();
}

bool RERWLock::CanAcquire(int32_t access) {
    const Holds mine = GetMine();
    if (mine.exclusive > 0) return true;
    if (access == Shared) return mine.shared > 0 || (writers == 0 && waitingWriters == 0);
    return writers == 0 && readers == readsOfWaitingWriters;
}

void RERWLock::Take(int32_t access) {
    Change(access, 1);
}

bool RERWLock::Release(int32_t access) {
    Change(access, -1);
    ForgetMineIfFree();
    return readers == 0 && writers == 0;
}
