#include "foundation/RERWLock.h"

#include <algorithm>

#include "platform/RSystemThread.h"

RERWLock::Holds RERWLock::GetMine() const {
    const uint64_t thread = RGetThreadId();
    const auto mine = std::find_if(holds.begin(), holds.end(),
                                   [thread](const Holds& held) { return held.thread == thread; });
    return mine == holds.end() ? Holds{thread, 0, 0} : *mine;
}

void RERWLock::Change(int32_t access, int32_t difference) {
    Holds mine = GetMine();
    std::erase_if(holds, [&](const Holds& held) { return held.thread == mine.thread; });
    (access == Shared ? mine.shared : mine.exclusive) += difference;
    (access == Shared ? readers : writers) += difference;
    if (mine.shared || mine.exclusive) holds.push_back(mine);
}

void RERWLock::BeginWait(int32_t access) {
    if (access == Shared) return;
    ++waitingWriters;
    readsOfWaitingWriters += GetMine().shared;
}

void RERWLock::EndWait(bool, int32_t access) {
    if (access == Shared) return;
    --waitingWriters;
    readsOfWaitingWriters -= GetMine().shared;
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
    return readers == 0 && writers == 0;
}
