#include "platform/RClock.h"

#include <atomic>
#include <chrono>

using namespace std::chrono;

namespace {

// The time that a test has set, in milliseconds since 1970, or noTestClock to use the system's clocks.
constexpr int64_t noTestClock = INT64_MIN;
std::atomic<int64_t> testClock = noTestClock;

RClock::Calendar ToCalendar(int64_t milliseconds) {
    const sys_time<std::chrono::milliseconds> time{std::chrono::milliseconds(milliseconds)};
    const sys_days day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    return {static_cast<int>(date.year()),
            static_cast<int32_t>(static_cast<unsigned>(date.month())),
            static_cast<int32_t>(static_cast<unsigned>(date.day())),
            static_cast<int32_t>(clock.hours().count()),
            static_cast<int32_t>(clock.minutes().count()),
            static_cast<int32_t>(clock.seconds().count()),
            static_cast<int32_t>(clock.subseconds().count())};
}

int64_t FromCalendar(const RClock::Calendar& time) {
    const sys_days day = year(time.year) / static_cast<int>(time.month) / static_cast<int>(time.day);
    return milliseconds(day.time_since_epoch() + hours(time.hour) + minutes(time.minute) +
                        seconds(time.second) + milliseconds(time.millisecond))
        .count();
}

}  // namespace

RClock::Calendar RClock::GetLocalTime() {
    const int64_t now = testClock;
    return now == noTestClock ? GetSystemLocalTime() : ToCalendar(now);
}

RClock::Calendar RClock::GetUTC() {
    const int64_t now = testClock;
    return ToCalendar(now == noTestClock ? floor<milliseconds>(system_clock::now().time_since_epoch()).count()
                                         : now);
}

int64_t RClock::GetMilliseconds() {
    const int64_t now = testClock;
    return now == noTestClock ? floor<milliseconds>(steady_clock::now().time_since_epoch()).count() : now;
}

void RClock::UseForTests(const Calendar& now) {
    testClock = FromCalendar(now);
}

void RClock::AdvanceForTests(int64_t milliseconds) {
    testClock += milliseconds;
}

void RClock::UseSystemClock() {
    testClock = noTestClock;
}
