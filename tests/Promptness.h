#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <functional>

#include "platform/RSystemThread.h"

using Clock = std::chrono::steady_clock;

inline double CountMilliseconds(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

// Returns how many milliseconds the machine takes to sleep for 35 ms in all, 15 of them on a thread of the
// lowest priority.
inline double MeasureSleep() {
    const Clock::time_point start = Clock::now();
    RSystemThread other;
    other.Create([] {
        RSleep(15);
        return 0;
    });
    other.SetPriority(-15);
    other.Resume();
    other.Wait(-1);
    RSleep(20);
    return CountMilliseconds(start);
}

// Expects that `measure` returns at most 50 ms, five times in a row. Since a busy machine delays everything,
// it keeps trying until plain sleeps (MeasureSleep) have met the same limit twenty times.
inline void ExpectWithin50Milliseconds(const std::function<double()>& measure) {
    constexpr double limit = 50, patience = 60'000;
    constexpr int32_t wanted = 5, mostChances = 20;
    const Clock::time_point start = Clock::now();
    int32_t inTime = 0;
    for (int32_t sleepsInTime = 0, chances = 0; inTime < wanted && chances < mostChances;) {
        if (CountMilliseconds(start) > patience) GTEST_SKIP() << "this machine is too busy to tell";
        inTime = measure() <= limit ? inTime + 1 : 0;
        sleepsInTime = MeasureSleep() <= limit ? sleepsInTime + 1 : 0;
        if (sleepsInTime < wanted) continue;
        sleepsInTime = 0;
        ++chances;
    }
    EXPECT_EQ(inTime, wanted);
}
