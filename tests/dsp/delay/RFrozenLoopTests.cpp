#include "dsp/delay/RFrozenLoop.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

struct SilentLoop {
    explicit SilentLoop(int32_t length) {
        tape.Prepare(1, length);
        for (int32_t frame = 0, run; frame < length; frame += run) {
            run = std::min({length - frame, RTape::maximalRun, tape.GetRoom()});
            std::fill_n(tape.GetWritePointer(0), run, 0.0f);
            tape.Advance(run);
        }
        crossfade.Prepare(480);
        loop.Begin(length);
    }
    void Play(int32_t count) {
        for (int32_t now = 0, run; now < count; now += run) {
            run = std::min(RTape::maximalRun, loop.GetRun(now, false));
            RTape::Sound sound;
            loop.Read(sound, run);
            loop.Advance(run);
        }
    }

    RTape tape;
    RReadCrossfade crossfade;
    RSongTurns turns;
    RFrozenLoop loop{tape, crossfade, turns};
};

}  // namespace

// Played at another speed anyway, it gets there without a jump.
TEST(RFrozenLoop, ComesToItsPlaceInTheSongByALittleMoreOrLessSpeed) {
    constexpr int32_t length = 24'000, rolled = length / 2;
    for (const double late : {-0.01, 0.01}) {  // turns
        SilentLoop line(length);
        line.loop.SetLength(rolled);
        line.turns.Follow(late, 1.0 / rolled);
        line.Play(8 * 48'000);
        EXPECT_FALSE(line.crossfade.IsOn());
        EXPECT_LT(std::abs(line.turns.GetDistance()), 0.05 * std::abs(late));
    }
}

// The position of the song has other rounding errors in blocks of another length.
TEST(RFrozenLoop, JumpsToTheSameFrameHoweverTheSongIsRounded) {
    constexpr int32_t length = 24'000;
    constexpr double between = 1000.5 / length, error = 1e-13;
    SilentLoop early(length), late(length);
    early.turns.Follow(between - error, 1.0 / length);
    late.turns.Follow(between + error, 1.0 / length);
    early.Play(1);
    late.Play(1);
    EXPECT_NEAR(early.turns.GetTurns(), late.turns.GetTurns(), 0.1 / length);
}
