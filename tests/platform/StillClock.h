#pragma once

#include "platform/RClock.h"

// Stops the clock for a test: nobody's patience ends, however busy the machine is, unless the test moves time
// on with RClock::AdvanceForTests.
class StillClock {
public:
    StillClock() { RClock::UseForTests({2013, 6, 17, 9, 5, 0, 0}); }
    ~StillClock() { RClock::UseSystemClock(); }
    StillClock(const StillClock&) = delete;
    StillClock& operator=(const StillClock&) = delete;
};
