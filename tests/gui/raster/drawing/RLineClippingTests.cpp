#include "gui/raster/drawing/RLineClipping.h"

#include <gtest/gtest.h>

namespace {
constexpr RRect clip = {0, 0, 50, 20};
}

TEST(RClipLineToRect, CutsLinesAtTheEdges) {
    struct Case {
        RPoint from, to;
        bool isLeft;
        RPoint newFrom, newTo;
    };
    const Case cases[] = {
        {{1, 2}, {30, 4}, true, {1, 2}, {30, 4}},
        {{30, 4}, {1, 2}, true, {1, 2}, {30, 4}},  // the result always goes from left to right
        {{3, 9}, {3, 2}, true, {3, 9}, {3, 2}},    // except for vertical lines
        {{-10, 5}, {100, 5}, true, {0, 5}, {50, 5}},
        {{-1, 0}, {2, 1}, true, {0, 0}, {2, 1}},
        {{7, -100}, {7, 100}, true, {7, 0}, {7, 20}},
        {{-5, 3}, {3, -5}, false, {}, {}},  // past a corner
        {{-5, 3}, {-1, 9}, false, {}, {}},
        // At this distance, the product of two lengths would not fit into 64 bits.
        {{-2147483647, -2147483647}, {2147483647, 2147483647}, true, {0, 0}, {20, 20}},
    };
    for (const Case& line : cases) {
        RPoint from = line.from, to = line.to;
        ASSERT_EQ(RClipLineToRect(clip, from, to), line.isLeft) << line.from.x << ", " << line.from.y;
        if (!line.isLeft) continue;
        EXPECT_EQ(from, line.newFrom) << line.from.x << ", " << line.from.y;
        EXPECT_EQ(to, line.newTo) << line.from.x << ", " << line.from.y;
    }
    RPoint from = {1, 1}, to = {2, 2};
    EXPECT_FALSE(RClipLineToRect({5, 0, 4, 9}, from, to));
}
