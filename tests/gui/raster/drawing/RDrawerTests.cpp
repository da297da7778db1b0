#include "gui/raster/drawing/RDrawer.h"

#include <gtest/gtest.h>

#include "foundation/RException.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

constexpr RColor red = {0, 0, 255, 255};

TEST(RDrawerTests, CanBeAViewOfAnotherDrawer) {
    RBitmap direct({100, 50}), seen({100, 50});
    const auto draw = [](RDrawer& drawer, RPoint corner) {
        const RPointList triangle = {corner, corner + RPoint{9, 2}, corner + RPoint{4, 12}};
        drawer.FillPolygon(triangle, red, RColorOp::Alphablend);
        drawer.PolyLine(triangle, {255, 0, 0, 90}, RColorOp::Alphablend);
        drawer.FillRoundRectangle(RRect::FromCorner(corner + RPoint{20, 5}, {20, 15}), 5, red, RColorOp::Add);
        drawer.MoveToF({corner.x + 0.25, corner.y + 0.5});
        drawer.LineToF({corner.x + 40.5, corner.y + 20.0}, red, RColorOp::Copy);
    };
    RDrawerToRBitmap ground(direct), below(seen);
    RDrawer view(below, {10, 20});
    draw(ground, {15, 23});
    draw(view, {5, 3});
    EXPECT_TRUE(std::equal(direct.At(0, 0), direct.At(0, 0) + 5000, seen.At(0, 0)));
    EXPECT_EQ(view.GetPixel({9, 6}), ground.GetPixel({19, 26}));

    EXPECT_EQ(view.GetWidth(), 90);
    EXPECT_EQ(view.GetHeight(), 30);
    EXPECT_EQ(RDrawer(below, {10, 20}, {40, 10}).GetWidth(), 40);
    EXPECT_EQ(view.GetClipRect(), (RRect{-10, -20, 89, 29}));
    view.SetClipRect({0, 0, 4, 5});
    EXPECT_EQ(below.GetClipRect(), (RRect{10, 20, 14, 25}));
    EXPECT_THROW(view.GetFont(), RException);
}

// Records where a picture would be drawn.
class Recorder : public RDrawer {
public:
    Recorder() : RDrawer() {}
    void BitBlt(const RRect& area, const RBitmap&, RPoint, uint8_t, RColorOp) override { copied = area; }
    void StretchBlt(const RRect& area, const RBitmap&, const RRect&, uint8_t, RColorOp) override {
        stretched = area;
    }
    RRect copied, stretched;
};

TEST(RDrawerTests, AlignsPictures) {
    constexpr RRect none;
    const RRect area = {10, 20, 109, 119};
    struct Case {
        RSize picture;
        uint8_t flags;
        RRect copied, stretched;
    };
    using F = RPictureFlags;
    const Case cases[] = {
        {{20, 20}, F::Left | F::Top, {10, 20, 29, 39}, none},
        {{20, 20}, F::Right | F::Bottom, {90, 100, 109, 119}, none},
        {{20, 20}, 0, {50, 60, 69, 79}, none},
        {{20, 20}, F::FillWidth, none, {10, 60, 109, 79}},
        {{20, 20}, F::FillWidth | F::FillHeight, none, area},
        {{200, 100}, 0, none, {10, 45, 109, 94}},
        {{100, 400}, F::Right, none, {85, 20, 109, 119}},
        {{1, 20}, 0, none, none},
    };
    for (const Case& test : cases) {
        Recorder drawer;
        const RBitmap picture(test.picture);
        drawer.AlignedBitBlt(area, picture, picture.Bounds(), test.flags, 255, RColorOp::Copy);
        EXPECT_EQ(drawer.copied, test.copied) << test.picture.width << " " << int(test.flags);
        EXPECT_EQ(drawer.stretched, test.stretched) << test.picture.width << " " << int(test.flags);
    }
}

}  // namespace
