#include <gtest/gtest.h>

#include <cstdio>
#include <tuple>

#include "platform/RClock.h"
#include "platform/RSystemError.h"
#include "platform/RSystemThread.h"

static auto Fields(const RClock::Calendar& time) {
    return std::tuple(time.year, time.month, time.day, time.hour, time.minute, time.second, time.millisecond);
}

TEST(RClock, StandsStillForTests) {
    RClock::UseForTests({2024, 2, 28, 23, 59, 58, 999});
    const int64_t start = RClock::GetMilliseconds();
    RClock::AdvanceForTests(86'401'002);
    EXPECT_EQ(RClock::GetMilliseconds() - start, 86'401'002);
    EXPECT_EQ(Fields(RClock::GetUTC()), std::tuple(2024, 3, 1, 0, 0, 0, 1));
    EXPECT_EQ(Fields(RClock::GetLocalTime()), Fields(RClock::GetUTC()));
    RClock::UseSystemClock();
    EXPECT_GT(RClock::GetUTC().year, 2024);
}

TEST(RSystemError, ExplainsTheLastFailure) {
    EXPECT_EQ(std::fopen("no such file", "rb"), nullptr);
    const std::u16string text = RGetSystemErrorText();
    EXPECT_GT(text.size(), 10u);
}

TEST(RSystemThread, WaitsForItsOwnerToWakeIt) {
    std::atomic<bool> runs = false;
    RSystemThread thread;
    ASSERT_TRUE(thread.Create([&] {
        runs = true;
        return 0;
    }));
    EXPECT_TRUE(thread.SetPriority(-15));
    EXPECT_EQ(thread.GetPriority(), -15);
    EXPECT_FALSE(thread.Wait(10));
    EXPECT_FALSE(runs);
    thread.Resume();
    EXPECT_TRUE(thread.Wait(-1));
    EXPECT_TRUE(runs);
}
