#pragma once

#include <vector>

#include "foundation/threads/RSynchronizationObject.h"

// Many may read, or one may write. Whoever waits to write keeps new readers out, but a thread that holds the
// lock in any way may take it again. A reader becomes a writer by asking for it: as soon as all other readers
// have gone or wait to write themselves, in which case they write one after the other, so what was read
// before may have changed by then.
class RERWLock final : public RSynchronizationObject {
public:
    enum Access : int32_t { Shared = 0, Exclusive = 1 };

private:
    struct Holds {
        uint64_t thread;
        int32_t shared;
        int32_t exclusive;
    };

    void BeginWait(int32_t access) override;
    bool CanAcquire(int32_t access) override;
    void Take(int32_t access) override;
    void EndWait(bool success, int32_t access) override;
    bool Release(int32_t access) override;

    Holds& GetMine();
    void Change(int32_t access, int32_t difference);
    void ForgetMineIfFree();

    std::vector<Holds> holds;  // of the threads that have any or wait for one
    int32_t readers = 0;       // shared holds of all threads
    int32_t writers = 0;       // exclusive ones
    int32_t waitingWriters = 0;
    int32_t readsOfWaitingWriters = 0;
};
