#include "gui/raster/drawing/RBitmapLayout.h"

#include <gtest/gtest.h>

#include "gui/raster/drawing/RDrawerToRBitmap.h"

// Corners keep their position and size, and tiles fill the rest. Each pixel holds the position from which it
// was copied.
TEST(RBitmapLayout, KeepsCornersAndRepeatsTheRest) {
    RBitmap frame({9, 8});
    for (int32_t y = 0; y < 8; ++y)
        for (int32_t x = 0; x < 9; ++x)
            *frame.At(x, y) = {static_cast<uint8_t>(x), static_cast<uint8_t>(y), 0, 255};
    const auto origin = [](int32_t place, int32_t length, int32_t frameLength, int32_t corner) {
        if (place < corner) return place;
        if (place >= length - corner) return place - length + frameLength;
        return (place - corner) % (frameLength - 2 * corner) + corner;
    };
    constexpr RBitmapFill tiles = RBitmapFill::Pattern;
    for (const RSize corners : {RSize{3, 2}, RSize{3, 0}, RSize{0, 0}}) {
        for (const RSize size : {RSize{30, 21}, RSize{7, 5}, RSize{9, 8}}) {
            RBitmap bitmap({40, 30});
            RDrawerToRBitmap drawer(bitmap);
            const RRect area = RRect::FromCorner({4, 5}, size);
            RProcessBitmapLayout(drawer, area, frame, frame.Bounds(), {corners, tiles, tiles, tiles}, 255,
                                 RColorOp::Copy);
            for (int32_t y = 0; y < 30; ++y) {
                for (int32_t x = 0; x < 40; ++x) {
                    const int32_t column = origin(x - 4, size.width, 9, corners.width);
                    const int32_t row = origin(y - 5, size.height, 8, corners.height);
                    ASSERT_EQ(*bitmap.At(x, y), area.Contains({x, y}) ? *frame.At(column, row) : RColor())
                        << x << ", " << y;
                }
            }
        }
    }
}
