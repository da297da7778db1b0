#pragma once

#include <vector>

#include "foundation/threads/RSynchronizationObject.h"

// A read-write lock: many threads may read, or one may write. A thread that waits for write access keeps new
// readers out, but a thread that holds the lock for either access may take it again. A reader may also ask
// for write access. It gets it as soon as all other readers have released the lock or wait for write access
// themselves. Those then write one after the other, so the data may have changed since the thread read it.
class RERWLock final : public RSynchronizationObject {
public:
    enum Access : int32_t { Shared = 0, Exclusive = 1 };

private:
    struct Entry {
        uint64_t thread;
        int32_t shared;
        int32_t exclusive;
    };

    void BeginWait(int32_t access) override;
    bool CanAcquire(int32_t access) override;
    void Take(int32_t access) override;
    void EndWait(bool success, int32_t access) override;
    bool Release(int32_t access) override;

    Entry& GetOwnEntry();
    void Change(int32_t access, int32_t difference);
    void RemoveOwnEntryIfFree();

    std::vector<Entry> entries;  // one entry for each thread that holds the lock or waits for it
    int32_t readers = 0;         // shared holds of all threads
    int32_t writers = 0;         // exclusive holds of all threads
    int32_t waitingWriters = 0;
    int32_t waitingWriterReads = 0;  // shared holds of the threads that wait for exclusive access
};
