#include "foundation/RRandom.h"

#include <gtest/gtest.h>

TEST(RRandom, NumbersFollowFromItsState) {
    RRandom::SetState(0);
    EXPECT_EQ(RRandom::Next(), 2'531'011u);
    RRandom::SetState(0);
    EXPECT_EQ(RRandom::GetUniform(), 38.0 / 32'767);
    RRandom::SetState(0);
    EXPECT_EQ(RRandom::GetIndex(36), 2);
    RRandom::SetState(0);
    EXPECT_EQ(RRandom::GetSymmetric(), (38 - 16'383) / 16'384.0);
    RRandomSeed::SetState(1);
    EXPECT_EQ(RRandomSeed::Next(), 2'745'024u);
}
