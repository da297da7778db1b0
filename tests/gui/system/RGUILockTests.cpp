#include "gui/system/RGUILock.h"

#include <gtest/gtest.h>

#include <atomic>

#include "Repeat.h"
#include "platform/RSystemThread.h"

namespace {

// The other thread may hold the lock until a window of this thread has answered a message.
TEST(RGUILock, AThreadPausesEvenIfAnotherOneTakesTheLockAtOnce) {
    std::atomic<bool> isPaused = true;
    const std::jthread guiThread = Repeat([&](int32_t) {
        const RGUILock lock;
        isPaused = false;
        const RGUILock::Pause pause;
        isPaused = true;
    });
    for (int32_t round = 0; round < 200; ++round) {
        RSleep(1);
        const RGUILock lock;
        for (int32_t waited = 0; !isPaused && waited < 10'000; ++waited)
            RSleep(1);
        ASSERT_TRUE(isPaused) << round;
    }
}

}  // namespace
