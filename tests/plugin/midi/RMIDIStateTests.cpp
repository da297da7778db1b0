#include "plugin/midi/RMIDIState.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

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

// The sound can be delayed, for instance by a crossover with linear phase.
TEST(RMIDIState, ChangesItsTempoTogetherWithTheDelayedSound) {
    constexpr int32_t delay = 1000;
    RMIDIState early, late;
    late.soundDelay = delay;
    early.sampleRate = late.sampleRate = 48000;
    early.isPlaying = late.isPlaying = true;
    std::vector<RHostTime> times;
    for (int32_t frame = 0; frame < 8000; frame += 40) {
        for (RMIDIState* const song : {&early, &late})
            song->Follow(
                {.time = {.tempo = frame < 3000 ? 120.0 : 90 + frame / 80, .position = early.time.position},
                 .isPlaying = true});
        if (frame == 0) late.Begin(false);
        times.push_back(early.GetSyncTime());
        const RHostTime now = late.GetSyncTime(), expected = times[std::max(0, frame - delay) / 40];
        EXPECT_EQ(now.tempo, expected.tempo) << frame;
        EXPECT_NEAR(now.position, expected.position, 1e-12) << frame;
        early.Advance(40);
        late.Advance(40);
    }
}

// A frozen loop, for instance, is held across the first beat.
TEST(RMIDIState, ACountInLeadsIntoTheSong) {
    constexpr int32_t quarter = 22'050, block = quarter / 5;
    for (const int32_t delay : {0, 1000}) {
        RMIDIState state;
        state.soundDelay = delay;
        state.Follow({.time = {.position = 37.42}, .isPlaying = true});
        double next = state.GetPlayedPosition();
        for (int32_t frame = -2 * quarter; frame < quarter; frame += block) {
            state.Follow({.time = {.position = 1.0 * frame / quarter}, .isPlaying = true});
            EXPECT_EQ(state.ContinuesFrom(next), frame > -2 * quarter) << frame;
            if (frame == -2 * quarter) state.Begin(false);
            const double expected = 1.0 * (frame - delay) / quarter, position = state.GetSoundTime().position;
            state.Advance(block);
            next = state.GetPlayedPosition();
            if (frame < -quarter) continue;
            ASSERT_GE(position, 0) << frame;
            for (const double note : {4.0, 1.5, 1.0, 2.0 / 3, 0.25})
                EXPECT_NEAR(std::remainder(position - expected, note), 0, 1e-9) << frame;
        }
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
}
