#include "platform/RLock.h"

#include <gtest/gtest.h>

#include <future>

#include "platform/RClock.h"
#include "platform/RFileLock.h"
#include "platform/TemporaryPath.h"

namespace {

template <class Function>
auto OnAnotherThread(Function function) {
    return std::async(std::launch::async, function).get();
}

}  // namespace

TEST(RLock, IsRecursiveAndKeepsOtherThreadsOut) {
    RLock lock;
    EXPECT_EQ(lock.Lock(-1), 0);
    EXPECT_EQ(lock.Lock(0), 0) << "its thread may take it again";
    lock.Unlock();
    EXPECT_EQ(OnAnotherThread([&] { return lock.Lock(0); }), 1);

    auto patient = std::async(std::launch::async, [&] {
        const int32_t result = lock.Lock(1);  // any timeout other than 0 waits without limit
        lock.Unlock();
        return result;
    });
    EXPECT_EQ(patient.wait_for(std::chrono::milliseconds(30)), std::future_status::timeout);
    lock.Unlock();
    EXPECT_EQ(patient.get(), 0);
}

TEST(RMutex, KeepsToItsTimeoutAndSurvivesItsOwner) {
    RMutex mutex;
    EXPECT_EQ(mutex.Lock(-1), 0);
    EXPECT_EQ(mutex.Lock(0), 0);
    EXPECT_EQ(OnAnotherThread([&] { return mutex.Lock(5); }), 1);
    mutex.Unlock();
    mutex.Unlock();
    EXPECT_EQ(OnAnotherThread([&] { return mutex.Lock(5); }), 0);
    EXPECT_EQ(mutex.Lock(-1), 0) << "its owner ended without releasing it";
    mutex.Unlock();
}

TEST(RSemaphore, CountsSignalsUpToItsMaximum) {
    RSemaphore semaphore(1, 2);
    for (int i = 0; i < 3; ++i)
        OnAnotherThread([&] { semaphore.Unlock(); });
    EXPECT_EQ(semaphore.Lock(-1), 0);
    EXPECT_EQ(semaphore.Lock(0), 0);
    const int64_t start = RClock::GetMilliseconds();
    EXPECT_EQ(semaphore.Lock(20), 1);
    EXPECT_GE(RClock::GetMilliseconds() - start, 15);
}

TEST(RFileLock, ExcludesOtherLocksOfTheSameFile) {
    const std::u16string path = MakeTemporaryPath();
    RFileLock first(path);
    RFileLock second(path);
    EXPECT_EQ(first.Lock(-1), 0);
    EXPECT_EQ(second.Lock(0), 1);
    auto patient = std::async(std::launch::async, [&] { return second.Lock(5000); });
    EXPECT_EQ(patient.wait_for(std::chrono::milliseconds(20)), std::future_status::timeout);
    first.Unlock();
    EXPECT_EQ(patient.get(), 0);
    EXPECT_EQ(first.Lock(5), 1);
    second.Unlock();
    EXPECT_TRUE(RDisk::Delete(path));
    EXPECT_EQ(RFileLock(path + u"/no such folder").Lock(-1), 2) << "others would not be kept out";
}
