#include "gui/RToolkitEnums.h"

#include <gtest/gtest.h>

#include "ExpectNames.h"

TEST(RToolkitEnums, AreParsedBackToTheirEntries) {
    ExpectAllToReadBack<RControlType, RCaptionType, RCheckBoxState, RModalValue, RStdBitmap, RStdCursor,
                        RStdFont, RStdColor, RStdIcon, RStdSpace>();
}

// Style files and window definitions hold names, and old files numbers, so neither may change. These are
// samples.
TEST(RToolkitEnums, KeepTheirValues) {
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RControlType>("knob")), 11);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RStdIcon>("checkboxoff")), 47);
    EXPECT_EQ(RParseEnum<RStdBitmap>("yesterday"), RStdBitmap::Yes);
}
