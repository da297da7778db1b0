#include <cmath>
#include <cstdlib>
#include <random>

#include "gui/raster/PlainDrawing.h"
#include "gui/raster/drawing/RLineClipping.h"

// The line passes between two pixels, which share the coverage.
TEST(RDrawerToRBitmap, DrawsLines) {
    for (int round = 0; round < 9000; ++round) {
        TwoPictures pictures(round);
        RPoint from = pictures.Point(), to = pictures.Point();
        RDrawerToRBitmap::LineKernel(pictures.Paint(), from, to);
        if (RClipLineToRect(pictures.bitmap.ClipRect(), from, to)) {
            const RPoint way = to - from;
            const int length = std::max(std::abs(way.x), std::abs(way.y));
            const bool isSteep = std::abs(way.y) == length;
            const int drift = std::abs(isSteep ? way.x : way.y);
            const int right = way.x < 0 ? -1 : 1, down = way.y < 0 ? -1 : 1;
            const auto plot = [&](int ahead, int aside, int coverage) {
                if (isSteep)
                    pictures.Plot(from.x + aside * right, from.y + ahead * down, coverage);
                else
                    pictures.Plot(from.x + ahead * right, from.y + aside * down, coverage);
            };
            for (int step = 0; step < length; ++step) {
                const int nearest = (2 * step * drift + length) / (2 * length);
                const int part = 256 * (step * drift - nearest * length) / length;
                plot(step, nearest, 255 - std::abs(part));
                if (part != 0) plot(step, part > 0 ? nearest + 1 : nearest - 1, std::abs(part));
            }
            pictures.Plot(to.x, to.y, 255);
        }
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

// Each point of the line is shared among the four pixels around it.
TEST(RDrawerToRBitmap, DrawsLinesBetweenPixels) {
    for (int round = 0; round < 9000; ++round) {
        TwoPictures pictures(round);
        const auto point = [&] {
            const RPoint place = pictures.Point();
            return RPointF{place.x + pictures.Number(0, 3) / 4.0, place.y + pictures.Number(0, 99) / 100.0};
        };
        RPointF from = point(), to = point();
        if (round % 5 == 0) to.x = from.x + pictures.Number(-2, 2) / 100.0;
        RPointF inside = from, end = to;
        const bool isWhole = RClipLineToRectF(pictures.bitmap.ClipRect(), inside, end) &&
                             std::minmax(inside.x, end.x) == std::minmax(from.x, to.x) &&
                             std::minmax(inside.y, end.y) == std::minmax(from.y, to.y);
        if (!isWhole) continue;  // see below
        RDrawerToRBitmap::AntialiasedLineKernel(pictures.Paint(), from, to);
        if (RClipLineToRectF(pictures.bitmap.ClipRect(), from, to)) {
            double width = to.x - from.x, height = to.y - from.y;
            const double scale = 1 / std::sqrt(height * height + width * width);
            const bool isUpright = width * scale < 0.001;
            if (isUpright && height < 0) std::swap(from, to), width = -width, height = -height;
            for (double x = from.x, y = from.y; isUpright ? y <= to.y : x <= to.x;
                 x += width * scale, y += height * scale) {
                const int column = int(x), row = int(y);
                const int right = int((x - column) * 255), below = int((y - row) * 255);
                const auto plot = [&](int atColumn, int atRow, int coverage) {
                    if (coverage > 0) pictures.Plot(atColumn, atRow, coverage);
                };
                plot(column + 1, row + 1, (right + 1) * below >> 8);
                plot(column + 1, row, (right + 1) * (255 - below) >> 8);
                plot(column, row + 1, (256 - right) * below >> 8);
                plot(column, row, (256 - right) * (255 - below) >> 8);
            }
        }
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

// Otherwise parts that were painted again would be visible.
TEST(RDrawerToRBitmap, DrawsPartsOfLinesLikeTheWhole) {
    std::mt19937 random(1);
    std::uniform_real_distribution<double> place(-30, 130);
    for (int round = 0; round < 5000; ++round) {
        RPointF from{place(random), place(random)}, to{place(random), place(random)};
        if (round % 5 == 0) to.x = from.x;
        const RRect clip = RRect::FromCorner({round % 60, round % 70}, {30, 25});
        RBitmap whole({100, 100}), part({100, 100});
        part.SetClipRect(clip);
        for (RBitmap* const picture : {&whole, &part}) {
            RDrawerToRBitmap drawer(*picture);
            drawer.MoveToF(from);
            drawer.LineToF(to, {255, 255, 255, 255}, RColorOp::Overlay);
        }
        for (int32_t y = clip.top; y <= clip.bottom; ++y)
            for (int32_t x = clip.left; x <= clip.right; ++x)
                ASSERT_EQ(whole.At(x, y)->alpha, part.At(x, y)->alpha) << round;
    }
}
