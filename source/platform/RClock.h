#pragma once

#include <cstdint>

// The current time of day, and a monotonic clock for measuring durations.
class RClock {
public:
    struct Calendar {
        int32_t year, month, day;  // month and day count from 1
        int32_t hour, minute, second, millisecond;
    };
    static Calendar GetLocalTime();
    static Calendar GetUTC();

    // Monotonic clock, for measuring durations. Only differences between two values mean anything.
    static int64_t GetMilliseconds();

    // For tests: replaces all three clocks by one that stands still until the test advances it.
    static void UseForTests(const Calendar& now);
    static void AdvanceForTests(int64_t milliseconds);
    static void UseSystemClock();

private:
    static Calendar GetSystemLocalTime();
};
