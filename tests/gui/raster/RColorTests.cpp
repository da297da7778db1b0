#include "gui/raster/RColor.h"

#include <gtest/gtest.h>

#include "foundation/texts/RString.h"

TEST(RColor, HueSaturationAndValue) {
    const struct {
        RColor color;
        RColor::HSV hsv;
        RColor back;  // differs slightly, because the hue has only eight bits
    } cases[] = {
        {{0, 0, 255, 7}, {0, 255, 255}, {0, 0, 255, 7}},         // red
        {{0, 255, 0, 7}, {85, 255, 255}, {0, 255, 1, 7}},        // green
        {{255, 0, 0, 7}, {170, 255, 255}, {255, 3, 0, 7}},       // blue
        {{100, 0, 255, 7}, {240, 255, 255}, {95, 0, 255, 7}},    // between blue and red
        {{120, 120, 120, 7}, {0, 0, 120}, {120, 120, 120, 7}},   // grey
        {{0, 0, 0, 7}, {0, 0, 0}, {0, 0, 0, 7}},                 // black
        {{50, 150, 100, 7}, {64, 170, 150}, {50, 150, 100, 7}},  // a dull yellow-green
    };
    for (const auto& [color, hsv, back] : cases) {
        SCOPED_TRACE(color.ToHexText());
        const RColor::HSV found = color.GetHSV();
        EXPECT_EQ(found.hue, hsv.hue);
        EXPECT_EQ(found.saturation, hsv.saturation);
        EXPECT_EQ(found.value, hsv.value);
        EXPECT_EQ(RColor::FromHSV(found, 7), back);
    }
}

TEST(RColor, HexText) {
    EXPECT_EQ((RColor{0x11, 0x02, 0xAB, 0x44}.ToHexText()), "AB021144");
    EXPECT_EQ(RColor::FromHexText("ab021144"), (RColor{0x11, 0x02, 0xAB, 0x44}));
    EXPECT_EQ(RColor::FromHexText("AB0211"), (RColor{0x11, 0x02, 0xAB, 255}));
    EXPECT_EQ(RColor::FromHexText({}), (RColor{0, 0, 0, 255}));
}
