#include "gui/graphs/RPaintCurve.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "foundation/RRandom.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

constexpr RColor white{255, 255, 255, 255};

// Returns how much ink a line leaves, in pixels.
double MeasureInk(double width, RPointF from, RPointF to) {
    RBitmap bitmap({200, 200});
    RDrawerToRBitmap drawer(bitmap);
    const RPointF line[] = {from, to};
    RPaintStroke(drawer, width, line, white, RColorOp::Overlay);
    double ink = 0;
    for (int32_t y = 0; y < bitmap.Height(); ++y)
        for (int32_t x = 0; x < bitmap.Width(); ++x)
            ink += bitmap.At(x, y)->alpha / 255.0;
    return ink;
}

}  // namespace

TEST(RPaintCurveTests, ALineIsAsWideInAllDirections) {
    for (double angle = 0.01; angle < 6; angle += 0.3)
        for (const double width : {1.0, 1.5, 2.0}) {
            const auto measure = [&](double length) {
                return MeasureInk(width, {100.3, 99.6},
                                  {100.3 + length * std::cos(angle), 99.6 + length * std::sin(angle)});
            };
            EXPECT_NEAR((measure(80) - measure(20)) / 60, width, 0.04) << angle;
        }
}

TEST(RPaintCurveTests, APartThatIsPaintedAgainLooksTheSame) {
    RRandom::SetState(1);
    const RCurve curve{.lineWidth = 2,
                       .area = {10, 10, 289, 189},
                       .baseline = 120,
                       .getRow = [](double column) { return 100 + 95 * std::sin(column * column / 900); },
                       .corners = {20.5, 100.25, 100.25, 290}};
    const RCurveColors colors{{20, 30, 240, 200}, {20, 30, 240, 100}, {0, 0, 90, 100}};
    const auto paint = [&](RBitmap& bitmap, const RRect& area) {
        RDrawerToRBitmap drawer(bitmap);
        const RDrawerClipSaver part(drawer, area);
        drawer.FillRectangle(area, white, RColorOp::Copy);
        RPaintCurve(drawer, curve, colors);
    };
    RBitmap bitmap({300, 200});
    paint(bitmap, bitmap.Bounds());
    const RBitmap before = bitmap;
    for (int32_t round = 0; round < 50; ++round) {
        const RPoint corner{RRandom::GetIndex(300), RRandom::GetIndex(200)};
        paint(bitmap, RRect::FromCorner(corner, {1 + RRandom::GetIndex(60), 1 + RRandom::GetIndex(60)}));
        for (int32_t y = 0; y < bitmap.Height(); ++y)
            for (int32_t x = 0; x < bitmap.Width(); ++x)
                ASSERT_EQ(*bitmap.At(x, y), *before.At(x, y)) << x << " " << y;
    }
    EXPECT_EQ(*bitmap.At(9, 100), white);
    EXPECT_NE(*bitmap.At(10, 110), white);
}
