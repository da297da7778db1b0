#pragma once

#include <cstdint>

// The time of day, and time that passes.
class RClock {
public:
    struct Calendar {
        int32_t year, month, day;  // month and day count from 1
        int32_t hour, minute, second, millisecond;
    };
    static Calendar GetLocalTime();
    static Calendar GetUTC();

    // For durations: it never jumps, and only differences mean something.
    static int64_t GetMilliseconds();

    // For tests: a clock that stands still until it is advanced, the same for all three.
    static void UseForTests(const Calendar& now);
    static void AdvanceForTests(int64_t milliseconds);
    static void UseSystemClock();

private:
    static Calendar GetSystemLocalTime();
};
