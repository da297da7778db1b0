#include "gui/raster/RSpanFunctions.h"

#include "PlainDrawing.h"

// Draws random spans of up to 12 pixels, with colors, coverages and masks of every kind.
TEST(RSpanFunctions, FollowTheRulePixelByPixel) {
    RandomColors random(1);
    for (int round = 0; round < 40'000; ++round) {
        const auto op = static_cast<RColorOp>(round % REnumCount<RColorOp>);
        const RSpanFunctions& draw = RGetSpanFunctions(op);
        RColor before[12], source[12], solid[12], masked[12], letter[12], row[12];
        uint8_t mask[12];
        for (int i = 0; i < 12; ++i) {
            before[i] = solid[i] = masked[i] = letter[i] = row[i] = random.Color();
            source[i] = random.Color();
            mask[i] = random.Byte();
        }
        const int count = random.Number(0, 12);
        draw.solid(solid, count, source[0], mask[0]);
        draw.mask(masked, 12, {count, 1}, source[0], mask, 12, false);
        draw.mask(letter, 12, {count, 1}, source[0], mask, 12, true);
        draw.row(row, count, source, mask[0]);
        for (int i = 0; i < 12; ++i) {
            const auto expected = [&](RColor color, int coverage) {
                return i < count ? PlainRule(op, before[i], color, coverage) : before[i];
            };
            ASSERT_EQ(solid[i], expected(source[0], mask[0])) << round;
            ASSERT_EQ(masked[i], expected(source[0], mask[i])) << round;
            ASSERT_EQ(letter[i], mask[i] == 0 ? before[i] : expected(source[0], mask[i])) << round;
            const RColor drawn = i < count ? PlainPictureRule(op, before[i], source[i], mask[0]) : before[i];
            ASSERT_EQ(row[i], drawn) << round;
        }
    }
}
