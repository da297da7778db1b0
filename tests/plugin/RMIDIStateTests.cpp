#include "plugin/RMIDIState.h"

#include <gtest/gtest.h>

#include "plugin/RPluginProcessState.h"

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
        int32_t denominator;
        double told, kept;
    } bars[] = {{8, 3.3, 3.5}, {4, 3.3, 3}, {2, 3.5, 4}, {16, 3.3, 3.25}};
    for (const auto& bar : bars) {
        state.time.denominator = bar.denominator;
        state.SetBarStart(bar.told);
        EXPECT_EQ(state.time.barStart, bar.kept) << bar.denominator;
    }
}

TEST(RPluginProcessState, GoesOnWithTheNextBlock) {
    RPluginProcessState state;
    state.syncGroups[0] = {.hasLeader = true, .leader = 1, .memberCount = 2, .phase = 0.1, .nextPhase = 0.2};
    state.syncGroups[3] = {.hasLeader = true, .leader = 2, .memberCount = 1};  // the leader left
    state.ResetSyncGroups();
    EXPECT_TRUE(state.syncGroups[0].hasLeader);
    EXPECT_EQ(state.syncGroups[0].phase, 0.2);
    EXPECT_EQ(state.syncGroups[0].memberCount, 0);
    EXPECT_FALSE(state.syncGroups[3].hasLeader);
}
