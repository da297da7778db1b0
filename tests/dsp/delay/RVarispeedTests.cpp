#include "dsp/delay/RVarispeed.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

// So a tone that has ten whole periods in each turn is the same in each of them, however the length changes.
TEST(RVarispeed, ReadsEachSoundOneTurnAfterItWasRecorded) {
    std::minstd_rand random;
    const auto draw = [&](int32_t count) { return static_cast<int32_t>(random() % count); };
    RTape tape;
    tape.Prepare(1, 30'000);
    RVarispeed line;
    int32_t length = 8'000;
    line.Reset(length);
    double turns = 0;
    for (int64_t now = 0; now < 500'000;) {
        if (draw(20) == 0) {
            length = 6'000 + draw(12'000);
            line.SetLength(now, length);
        }
        const int32_t run = std::min(40 + draw(80), tape.GetRoom());
        RTape::Sound sound;
        line.Read(tape, now, sound, run);
        for (int32_t i = 0; i < run; ++i, turns += 1.0 / length) {
            const double tone = std::sin(20 * std::numbers::pi * turns);
            ASSERT_NEAR(sound[0][i], turns < 1 ? 0 : tone, 0.005) << now + i;
            tape.GetWritePointer(0)[i] = static_cast<float>(tone);
        }
        tape.Advance(run);
        tape.EraseBefore(static_cast<int32_t>(line.GetPosition().age) + 1);
        now += run;
    }
}
