#include "gui/RToolkitEnums.h"

#include <gtest/gtest.h>

#include "ExpectNames.h"
#include "MessageOf.h"

TEST(RToolkitEnums, ReadBack) {
    ExpectAllToReadBack<RControlType, RCaptionType, RCheckBoxState, RModalValue, RStdBitmap, RStdCursor,
                        RStdFont, RStdColor, RStdIcon, RStdSpace, RHorizontalObjectLayout,
                        RVerticalObjectLayout, RAlignment, RBitmapFill, RColorOp>();
}

// Style files and window definitions hold the names and old files the order: a few marks in each table.
TEST(RToolkitEnums, StandAtTheirPlaces) {
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RControlType>("knob")), 11);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RStdIcon>("checkboxoff")), 47);
    EXPECT_EQ(static_cast<int32_t>(RParseEnum<RAlignment>("left,top")), 5);
    EXPECT_EQ(RParseEnum<RStdBitmap>("yesterday"), RStdBitmap::Yes);
}

TEST(RToolkitEnums, StylesAreToldWhatTheyMisspelt) {
    EXPECT_EQ(RParseEnum<RColorOp>(""), RColorOp::Alphablend);
    EXPECT_EQ(RParseEnum<RBitmapFill>(""), RBitmapFill::Stretch);
    EXPECT_EQ(MessageOf([] { RParseEnum<RAlignment>("top,left"); }),
              "Invalid RAlignment identifier to parse (top,left).");
    EXPECT_THROW(RParseEnum<RColorOp>("Blend"), RException);
    EXPECT_THROW(RParseEnum<RBitmapFill>("Tile"), RException);
}
