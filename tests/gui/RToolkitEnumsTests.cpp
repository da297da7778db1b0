#include "gui/RToolkitEnums.h"

#include <gtest/gtest.h>

#include "ExpectNames.h"

TEST(RToolkitEnums, ReadBack) {
    ExpectAllToReadBack<RControlType, RCaptionType, RCheckBoxState, RModalValue, RStdBitmap, RStdCursor,
                        RStdFont, RStdColor, RStdIcon, RStdSpace>();
}

// Style files and window definitions hold the names and old files the order: a few marks in each table.
TEST(RToolkitEnums, StandAtTheirPlaces) {
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RControlType>("knob")), 11);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RStdIcon>("checkboxoff")), 47);
    EXPECT_EQ(RParseEnum<RStdBitmap>("yesterday"), RStdBitmap::Yes);
}
