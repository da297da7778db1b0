#include "plugin/midi/RMIDIState.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

TEST(RMIDIState, FollowsTheSong) {
    RMIDIState state;
    state.Advance(22050);
    EXPECT_EQ(state.time.position, 1);
    EXPECT_EQ(state.GetPosition(11025), 1.5);

    state.SetLoop(4, 8);
    EXPECT_EQ(state.loopEnd, 8);
    state.SetLoop(8, 8);
    EXPECT_EQ(state.loopStart, -1);
    EXPECT_EQ(state.loopEnd, -1);

    const struct {
        int32_t signatureDenominator;
        double told, kept;
    } bars[] = {{8, 3.3, 3.5}, {4, 3.3, 3}, {2, 3.5, 4}, {16, 3.3, 3.25}};
    for (const auto& bar : bars) {
        state.time.signatureDenominator = bar.signatureDenominator;
        state.SetBarStart(bar.told);
        EXPECT_EQ(state.time.barStart, bar.kept) << bar.signatureDenominator;
    }
}

TEST(RMIDIState, CompletesWhatTheHostLeavesOut) {
    RMIDIState state;
    state.Follow({.time = {.tempo = 60, .position = 9, .signatureNumerator = 3, .signatureDenominator = 4},
                  .isPlaying = true});
    EXPECT_EQ(state.time.barStart, 9);
    EXPECT_EQ(state.GetSyncTime().position, 9);
    state.Advance(4 * 44100);

    state.Follow({.isPlaying = true});
    EXPECT_EQ(state.time.tempo, 60);
    EXPECT_EQ(state.time.position, 13);
    EXPECT_EQ(state.time.barStart, 12);

    // If the song stands still or the host sends invalid values, the old tempo stays.
    constexpr double infinite = std::numeric_limits<double>::infinity();
    state.Follow(
        {.time = {
             .tempo = infinite, .position = -infinite, .barStart = std::nan(""), .signatureDenominator = 0}});
    EXPECT_EQ(state.GetSyncTime().tempo, 60);
    EXPECT_EQ(state.GetSyncTime().position, -1);
    EXPECT_EQ(state.time.barStart, 12);

    state.Follow({.time = {.position = -3.5}, .isPlaying = true});
    EXPECT_EQ(state.time.position, -3.5) << "a count-in";
}
