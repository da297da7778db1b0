#include "gui/raster/drawing/RDrawerToRBitmap.h"

#include <cmath>
#include <random>

#include "gui/raster/PlainDrawing.h"

TEST(RDrawerToRBitmap, DrawsRectangles) {
    for (int round = 0; round < 1000; ++round) {
        TwoPictures pictures(round);
        const RRect area = pictures.Rect();
        RRect given = area;
        if (pictures.Number(0, 1)) std::swap(given.left, given.right);
        if (pictures.Number(0, 1)) std::swap(given.top, given.bottom);
        RDrawerToRBitmap::RectangleKernel(pictures.Paint(), given);
        // If two sides share the same pixels, both are drawn.
        for (const RRect side : {RRect{area.left, area.top, area.right, area.top},
                                 RRect{area.left, area.bottom, area.right, area.bottom},
                                 RRect{area.left, area.top + 1, area.left, area.bottom - 1},
                                 RRect{area.right, area.top + 1, area.right, area.bottom - 1}})
            pictures.PlotAll([&](int x, int y) {
                return side.Contains({x, y}) ? std::optional(255) : std::nullopt;
            });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, FillsRectangles) {
    for (int round = 0; round < 1000; ++round) {
        TwoPictures pictures(round);
        const RRect area = pictures.Rect();
        RDrawerToRBitmap(pictures.bitmap).FillRectangle(area, pictures.color, pictures.op);
        // Opaque paint replaces the pixels, because blending would make them slightly darker.
        if (pictures.op == RColorOp::Alphablend && pictures.color.alpha == 255) pictures.op = RColorOp::Copy;
        pictures.PlotAll([&](int x, int y) {
            return area.Contains({x, y}) ? std::optional(255) : std::nullopt;
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, FillsRectanglesWithGradients) {
    for (int round = 0; round < 2000; ++round) {
        TwoPictures pictures(round);
        RRect area = pictures.Rect();
        area.right += pictures.Number(0, 1) * 600;
        const RColor first = pictures.Color(), second = pictures.Color();
        const bool isLevel = pictures.Number(0, 1);
        const auto direction = isLevel ? RGradientDirection::LeftToRight : RGradientDirection::TopToBottom;
        RDrawerToRBitmap(pictures.bitmap).FillRectangleGradient(area, first, second, direction, pictures.op);
        pictures.color.alpha = 255;
        pictures.PlotAll([&](int x, int y) -> std::optional<RColor> {
            if (!area.Contains({x, y})) return {};
            const int part = isLevel ? (x - area.left) * 255 / std::max(area.right - area.left, 1)
                                     : (y - area.top) * 255 / std::max(area.bottom - area.top, 1);
            const auto mix = [&](int a, int b) { return uint8_t((b * part + a * (255 - part)) >> 8); };
            return RColor{mix(first.blue, second.blue), mix(first.green, second.green),
                          mix(first.red, second.red), mix(first.alpha, second.alpha)};
        });
        ASSERT_TRUE(pictures.AreSame()) << round;
    }
}

TEST(RDrawerToRBitmap, DrawsNearlyOpaqueRectanglesOpaque) {
    RBitmap bitmap({30, 30});
    RDrawerToRBitmap drawer(bitmap);
    const auto middleOf = [&](auto draw, uint8_t alpha, RColorOp op) {
        drawer.FillRectangle(bitmap.Bounds(), {0, 0, 0, 255}, RColorOp::Copy);
        draw(RColor{100, 150, 200, alpha}, op);
        return drawer.GetPixel({15, 15});
    };
    const auto rectangle = [&](RColor color, RColorOp op) { drawer.Rectangle({15, 10, 20, 20}, color, op); };
    const auto disc = [&](RColor color, RColorOp op) { drawer.FillCircle({15, 15}, 9, color, op); };
    EXPECT_EQ(middleOf(rectangle, 239, RColorOp::Alphablend), (RColor{93, 140, 186, 255}));
    EXPECT_EQ(middleOf(rectangle, 240, RColorOp::Alphablend), (RColor{100, 150, 200, 255}));
    EXPECT_EQ(middleOf(rectangle, 0, RColorOp::Copy), (RColor{100, 150, 200, 255}));
    EXPECT_EQ(middleOf(disc, 240, RColorOp::Alphablend), (RColor{93, 140, 187, 255}));
}

TEST(RDrawerToRBitmap, LinesContinueFromTheEndOfTheLastOne) {
    RBitmap bitmap({30, 30});
    RDrawerToRBitmap drawer(bitmap);
    const RColor color = {1, 1, 1, 255};
    const auto countOf = [&](auto draw) {
        drawer.FillRectangle(bitmap.Bounds(), {}, RColorOp::Copy);
        draw();
        int count = 0;
        for (int y = 0; y < 30; ++y)
            for (int x = 0; x < 30; ++x)
                count += bitmap.At(x, y)->blue;
        return count;
    };
    const auto add = RColorOp::AddAndOverflow;

    drawer.MoveTo({10, 10});
    EXPECT_EQ(countOf([&] { drawer.LineTo({20, 10}, color, add); }), 11);
    EXPECT_EQ(countOf([&] { drawer.LineTo({20, 10}, color, add); }), 0);
    EXPECT_EQ(countOf([&] { drawer.LineTo({25, 10}, color, RColorOp::None); }), 0);
    EXPECT_EQ(bitmap.pen, (RPoint{20, 10}));
    EXPECT_EQ(countOf([&] { drawer.PolyLine({{0, 0}, {5, 0}, {5, 0}, {5, 5}}, color, add); }), 12);
    EXPECT_EQ(bitmap.pen, (RPoint{5, 5}));

    EXPECT_EQ(bitmap.penF, RPointF());
    EXPECT_EQ(countOf([&] { drawer.LineToF({9, 0}, color, add); }), 10);
    // A gap in a curve is not bridged, and neither is a position far outside.
    const double infinity = std::numeric_limits<double>::infinity();
    EXPECT_EQ(countOf([&] { drawer.LineToF({9, infinity}, color, add); }), 0);
    EXPECT_EQ(countOf([&] { drawer.LineToF({20, 5}, color, add); }), 0);
    EXPECT_EQ(countOf([&] { drawer.LineToF({1e300, -1e300}, color, add); }), 0);
    EXPECT_EQ(bitmap.penF, (RPointF{1e300, -1e300}));
    EXPECT_EQ(bitmap.pen, (RPoint{5, 5}));
}

TEST(RDrawerToRBitmap, DrawsOnlyInsideTheClipRectangle) {
    RBitmap bitmap({100, 50});
    RDrawerToRBitmap drawer(bitmap);
    drawer.SetClipRect({-5, -5, 10'000, 10'000});
    EXPECT_EQ(drawer.GetClipRect(), (RRect{0, 0, 99, 49}));
    drawer.SetClipRect({10, 10, 20, 20});
    drawer.SetPixel({10, 20}, {1, 2, 3, 4});
    drawer.SetPixel({9, 20}, {1, 2, 3, 4});
    EXPECT_EQ(drawer.GetPixel({10, 20}), (RColor{1, 2, 3, 4}));
    EXPECT_EQ(drawer.GetPixel({9, 20}), (RColor{0, 0, 0, 255}));
    EXPECT_EQ(*bitmap.At(9, 20), RColor());

    drawer.SetClipRect({50, 10, 20, 30});  // an empty rectangle
    drawer.FillRectangle(bitmap.Bounds(), {9, 9, 9, 9}, RColorOp::Copy);
    EXPECT_EQ(*bitmap.At(30, 20), RColor());
}

// Both colors are at fixed pixels, wherever the line begins.
TEST(RDrawerToRBitmap, TreeLinesAreDotted) {
    RBitmap bitmap({10, 10});
    RDrawerToRBitmap::TreeLineKernel(bitmap, {1, 4}, {5, 4}, {100, 0, 0, 255}, {200, 0, 0, 255});
    for (int x = 1; x <= 5; ++x)
        EXPECT_EQ(bitmap.At(x, 4)->blue, x % 2 ? 199 : 99) << x;
}

// Coordinates can come from zoomed graphs and from files.
TEST(RDrawerToRBitmap, TakesAnyCoordinates) {
    RBitmap bitmap({20, 20});
    const RBitmap source({9, 9});
    RDrawerToRBitmap drawer(bitmap);
    std::mt19937 random(1);
    const auto number = [&] {
        constexpr int32_t ends[] = {INT32_MIN, INT32_MIN + 1, -1, 0, 1, INT32_MAX - 1, INT32_MAX};
        return random() % 2 ? ends[random() % std::size(ends)] : static_cast<int32_t>(random());
    };
    const auto point = [&] { return RPoint{number(), number()}; };
    const auto rect = [&] { return RRect{number(), number(), number(), number()}; };
    const RColor color = {1, 2, 3, 100};
    constexpr auto op = RColorOp::Alphablend;
    for (int round = 0; round < 3000; ++round) {
        const auto radius = static_cast<int32_t>(random() % 1000);
        drawer.BitBlt(rect(), source, point(), 200, op);
        drawer.BitBlt(rect(), source, point(), 200, RColorOp::Copy);
        drawer.PatBlt(rect(), source, rect(), 200, op);
        drawer.StretchBlt(rect(), source, rect(), 200, op);
        drawer.StretchBltH(rect(), source, rect(), 200, op);
        drawer.StretchBltV(rect(), source, rect(), 200, op);
        drawer.LineTo(point(), color, op);
        drawer.LineToF({std::ldexp(number(), number() % 1000), 1.0 * number()}, color, op);
        drawer.Rectangle(rect(), color, op);
        drawer.FillRectangle(rect(), color, op);
        drawer.FillRectangleGradient(rect(), color, {}, RGradientDirection::LeftToRight, op);
        drawer.RoundRectangle(rect(), radius, color, op);
        drawer.FillRoundRectangle(rect(), radius, color, op);
        drawer.Circle(point(), radius, color, op);
        drawer.FillCircle(point(), number(), color, op);
        drawer.SetClipRect(round % 2 ? rect() : bitmap.Bounds());
    }
}
