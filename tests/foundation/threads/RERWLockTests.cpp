#include "foundation/threads/RERWLock.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <future>
#include <thread>

#include "foundation/RException.h"
#include "platform/RSystemThread.h"

namespace {

constexpr auto Shared = RERWLock::Shared;
constexpr auto Exclusive = RERWLock::Exclusive;

// Returns whether a thread that doesn't hold the lock could acquire it in this mode now.
bool IsFreeFor(RERWLock& lock, int32_t mode) {
    return std::async(std::launch::async,
                      [&] {
                          if (lock.Acquire(mode, 0) != 0) return false;
                          lock.ReleaseMode(mode);
                          return true;
                      })
        .get();
}

}  // namespace

TEST(RERWLock, LetsManyReadOrOneWrite) {
    RERWLock lock;
    {
        const RSynchronizationObjectLock reading(&lock, Shared);
        EXPECT_TRUE(IsFreeFor(lock, Shared));
        EXPECT_FALSE(IsFreeFor(lock, Exclusive));
        EXPECT_TRUE(IsFreeFor(lock, Shared)) << "the writer gave up and must leave no trace";
        const RSynchronizationObjectLock writingToo(&lock, Exclusive);
        const RSynchronizationObjectLock again(&lock, Exclusive | RSynchronizationObject::keepProcessor);
        const RSynchronizationObjectLock readingAgain(&lock, Shared);
        EXPECT_FALSE(IsFreeFor(lock, Shared));
        EXPECT_THROW(std::async(std::launch::async,
                                [&] { const RSynchronizationObjectLock refused(&lock, Shared, 1); })
                         .get(),
                     RException);
    }
    EXPECT_TRUE(IsFreeFor(lock, Exclusive));
    const RSynchronizationObjectLock nothing(nullptr, Exclusive);
}

TEST(RERWLock, PrefersWaitingWritersToNewReaders) {
    RERWLock lock;
    std::atomic<int> step = 0;
    lock.Acquire(Shared, -1);
    std::thread writer([&] {
        const RSynchronizationObjectLock writing(&lock, Exclusive);
        EXPECT_EQ(step++, 1);
    });
    while (IsFreeFor(lock, Shared))  // until the writer waits
        RYield();
    std::thread reader([&] {
        const RSynchronizationObjectLock reading(&lock, Shared);
        EXPECT_EQ(step++, 2);
    });
    EXPECT_EQ(lock.Acquire(Shared, 0), 0) << "who reads may read again";
    EXPECT_EQ(step++, 0);
    lock.ReleaseMode(Shared);
    lock.ReleaseMode(Shared);
    writer.join();
    reader.join();
    EXPECT_TRUE(IsFreeFor(lock, Exclusive));
}

TEST(RERWLock, TurnsReadersIntoWritersOneByOne) {
    constexpr int turns = 500;
    RERWLock lock;
    int written = 0;  // not atomic, because the lock alone has to protect it
    std::atomic<int> readers = 0;
    std::array<std::thread, 4> threads;
    for (auto& thread : threads)
        thread = std::thread([&] {
            for (int i = 0; i < turns; ++i) {
                const RSynchronizationObjectLock reading(&lock, Shared);
                const int seen = written;
                const RSynchronizationObjectLock writing(&lock, Exclusive);
                EXPECT_GE(written, seen);
                EXPECT_EQ(readers++, 0);
                ++written;
                --readers;
            }
        });
    for (auto& thread : threads)
        thread.join();
    EXPECT_EQ(written, turns * static_cast<int>(threads.size()));
}
