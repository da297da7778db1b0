#include "foundation/threads/RThread.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <stdexcept>
#include <thread>

#include "foundation/RException.h"
#include "platform/RClock.h"
#include "platform/RSystemLibrary.h"

namespace {

struct Worker : RThread {
    explicit Worker(std::function<int32_t(Worker&)> itsWork) : work(std::move(itsWork)) {}
    ~Worker() override {
        Stop();
        if (destroyed) *destroyed = true;
    }

    int32_t Thread() override { return work(*this); }
    void OnFinished() override { isFinished = true; }
    using RThread::Rest;

    std::function<int32_t(Worker&)> work;
    std::atomic<bool> isFinished = false;
    std::atomic<bool>* destroyed = nullptr;
};

struct CountingProcessor : REventProcessor {
    void OnThreadEnded() override { ++endedThreads; }
    std::atomic<int> endedThreads = 0;
};

}  // namespace

TEST(RThread, WorksUntilItIsStoppedAndMayStartAgain) {
    std::atomic<int> passes = 0;
    Worker worker([&](Worker& self) {
        do
            ++passes;
        while (self.Rest(1));
        return 0;
    });
    EXPECT_TRUE(worker.WaitForEnd()) << "never created";
    for (int start = 0; start < 2; ++start) {
        passes = 0;
        worker.Start();
        while (passes < 3)
            RYield();
        EXPECT_FALSE(worker.WaitForEnd(0));
        worker.Stop();
        EXPECT_TRUE(worker.isFinished);
        EXPECT_EQ(worker.GetExitCode(), RThread::notRun) << "it was waited for";
    }
}

TEST(RThread, DoesNothingWhenStoppedBeforeItBegins) {
    bool hasWorked = false;
    Worker worker([&](Worker&) { return hasWorked = true; });
    worker.SetPriority(RThread::Priority::Low);  // creates the system's thread, suspended
    EXPECT_TRUE(worker.WaitForEnd());
    worker.SetPriority(RThread::Priority::Low);
    worker.Stop();
    EXPECT_FALSE(hasWorked || worker.isFinished);
}

TEST(RThread, SeveralThreadsMayStartAndStopIt) {
    Worker worker([](Worker& self) {
        while (self.Rest(60'000)) {
        }
        return 0;
    });
    std::array<std::thread, 4> owners;
    for (auto& owner : owners)
        owner = std::thread([&] {
            for (int i = 0; i < 100; ++i) {
                worker.Start();
                worker.Stop();
            }
        });
    for (auto& owner : owners)
        owner.join();
    EXPECT_TRUE(worker.WaitForEnd(0));
}

TEST(RThread, TellsItsExitCodeAndNotifiesUnlessItThrows) {
    const struct {
        std::function<int32_t(Worker&)> work;
        int32_t exitCode;
        int notifications;
    } cases[] = {
        {[](Worker&) { return 7; }, 7, 1},
        {[](Worker&) -> int32_t { throw RException("no"); }, RThread::notRun, 0},
        {[](Worker&) -> int32_t { throw std::runtime_error("no"); }, RThread::notRun, 0},
    };
    for (const auto& [work, exitCode, notifications] : cases) {
        CountingProcessor processor;
        Worker worker(work);
        int heard = 0;
        worker.ended.Connect(&worker.ended, [&](REventTarget&, const ROnThreadNotifyParams& params) {
            heard += params.sender == &worker;
        });
        worker.endedProcessor = &processor;
        worker.Start();
        while (!worker.HasEnded())
            RYield();
        EXPECT_EQ(worker.GetExitCode(), exitCode);
        EXPECT_EQ(worker.isFinished, notifications > 0);
        EXPECT_EQ(processor.endedThreads, notifications);
        processor.ProcessEvents();
        EXPECT_EQ(heard, notifications);
    }
}

TEST(RThread, DeletesItself) {
    std::atomic<bool> destroyed = false;
    auto* worker = new Worker([](Worker&) { return 0; });
    worker->destroyed = &destroyed;
    worker->deletesItself = true;
    worker->Start();
    while (!destroyed)
        RYield();
}

TEST(RThread, WithStaysAwakeItRestsNoMoreAfterWake) {
    Worker worker([](Worker& self) {
        const int64_t start = RClock::GetMilliseconds();
        for (int i = 0; i < 3; ++i)
            self.Rest(60'000);
        return RClock::GetMilliseconds() - start < 60'000 ? 1 : 0;
    });
    worker.staysAwake = true;
    worker.Start();
    worker.Wake();
    while (!worker.HasEnded())
        RYield();
    EXPECT_EQ(worker.GetExitCode(), 1);
}

// While the library is being unloaded, the system's loader lock keeps threads from ending, so Stop() must not
// wait for them.
TEST(RThread, StopReturnsWhileTheLibraryIsBeingUnloaded) {
    std::atomic<bool> hasBegun = false;
    Worker obedient([&](Worker& self) {
        hasBegun = true;
        while (self.Rest(60'000)) {
        }
        return 0;
    });
    obedient.Start();
    while (!hasBegun)
        RYield();
    RSystemLibrary::isBeingUnloaded = true;
    obedient.Stop();
    EXPECT_TRUE(obedient.isFinished) << "it could finish its work";
#ifdef _WIN32  // POSIX threads can't be terminated from outside
    hasBegun = false;
    Worker deaf([&](Worker&) -> int32_t {
        for (;; RSleep(1))
            hasBegun = true;
    });
    deaf.Start();
    while (!hasBegun)
        RYield();
    deaf.Stop();
    EXPECT_FALSE(deaf.isFinished);
#endif
    RSystemLibrary::isBeingUnloaded = false;
}
