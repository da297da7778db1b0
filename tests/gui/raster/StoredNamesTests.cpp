// Tests of the names that styles have for the options of drawing.
#include "ExpectNames.h"
#include "MessageOf.h"
#include "gui/raster/drawing/RBitmapLayout.h"

TEST(StoredNames, OfDrawingAreParsedBackToTheirEntries) {
    ExpectAllToReadBack<RBitmapFill, RColorOp>();
}

TEST(StoredNames, MisspeltNamesInStylesAreReported) {
    EXPECT_EQ(RParseEnum<RColorOp>(""), RColorOp::Alphablend);
    EXPECT_EQ(RParseEnum<RBitmapFill>(""), RBitmapFill::Stretch);
    EXPECT_EQ(MessageOf([] { RParseEnum<RBitmapFill>("Tile"); }),
              "Invalid RBitmapFill identifier to parse (Tile).");
    EXPECT_THROW(RParseEnum<RColorOp>("Blend"), RException);
}
