#pragma once

#include "platform/RClock.h"

// Stops the clock while it exists, so that no timeout passes, however busy the machine is. A test moves the
// time on with RClock::AdvanceForTests.
class StillClock {
public:
    StillClock() { RClock::UseForTests({2013, 6, 17, 9, 5, 0, 0}); }
    ~StillClock() { RClock::UseSystemClock(); }
    StillClock(const StillClock&) = delete;
    StillClock& operator=(const StillClock&) = delete;
};
