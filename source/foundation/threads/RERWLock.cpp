#include "foundation/threads/RERWLock.h"

#include <algorithm>

#include "platform/RSystemThread.h"

RERWLock::Entry& RERWLock::GetOwnEntry() {
    const uint64_t thread = RGetThreadId();
    const auto entry = std::find_if(entries.begin(), entries.end(),
                                    [thread](const Entry& candidate) { return candidate.thread == thread; });
    return entry == entries.end() ? entries.emplace_back(Entry{thread, 0, 0}) : *entry;
}

void RERWLock::Change(int32_t access, int32_t difference) {
    Entry& entry = GetOwnEntry();
    (access == Shared ? entry.shared : entry.exclusive) += difference;
    (access == Shared ? readers : writers) += difference;
}

void RERWLock::RemoveOwnEntryIfFree() {
    Entry& entry = GetOwnEntry();
    if (entry.shared || entry.exclusive) return;
    entry = entries.back();
    entries.pop_back();
}

// Creates the thread's entry first, so that nothing can fail after a waiting writer has been counted.
void RERWLock::BeginWait(int32_t access) {
    const int32_t ownReads = GetOwnEntry().shared;
    if (access == Shared) return;
    ++waitingWriters;
    waitingWriterReads += ownReads;
}

void RERWLock::EndWait(bool, int32_t access) {
    if (access != Shared) {
        --waitingWriters;
        waitingWriterReads -= GetOwnEntry().shared;
    }
    RemoveOwnEntryIfFree();
}

bool RERWLock::CanAcquire(int32_t access) {
    const Entry entry = GetOwnEntry();
    if (entry.exclusive > 0) return true;
    if (access == Shared) return entry.shared > 0 || (writers == 0 && waitingWriters == 0);
    return writers == 0 && readers == waitingWriterReads;
}

void RERWLock::Take(int32_t access) {
    Change(access, 1);
}

bool RERWLock::Release(int32_t access) {
    Change(access, -1);
    RemoveOwnEntryIfFree();
    return readers == 0 && writers == 0;
}
