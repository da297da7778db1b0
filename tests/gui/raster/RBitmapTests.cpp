#include "gui/raster/RBitmap.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>

#include "foundation/texts/RString.h"

namespace {

RBitmap MakeNoise(RSize size, uint32_t seed) {
    std::mt19937 random(seed);
    const auto byte = [&] { return static_cast<uint8_t>(random()); };
    RBitmap bitmap(size);
    std::generate_n(bitmap.At(0, 0), size.width * size.height, [&] {
        return RColor{byte(), byte(), byte(), byte()};
    });
    return bitmap;
}

// Expects that each pixel is what `expected` makes of the old one.
void ExpectPixels(const RBitmap& before, const RBitmap& after,
                  const std::function<RColor(RColor)>& expected) {
    ASSERT_EQ(before.Size(), after.Size());
    for (int32_t y = 0; y < before.Height(); ++y)
        for (int32_t x = 0; x < before.Width(); ++x)
            ASSERT_EQ(*after.At(x, y), expected(*before.At(x, y))) << before.At(x, y)->ToHexText();
}

RColor Mix(RColor target, RColor source, int weight) {
    const auto mix = [weight](int d, int s) {
        return static_cast<uint8_t>((s * weight + d * (255 - weight)) >> 8);
    };
    return {mix(target.blue, source.blue), mix(target.green, source.green), mix(target.red, source.red),
            target.alpha};
}

}  // namespace

TEST(RBitmap, KeepsItsPixelsUntilItsSizeChanges) {
    RBitmap bitmap({4, 3});
    EXPECT_EQ(bitmap.ClipRect(), (RRect{0, 0, 3, 2}));
    EXPECT_EQ(*bitmap.At(3, 2), RColor());
    *bitmap.At(3, 2) = {1, 2, 3, 4};
    bitmap.SetClipRect({-5, 1, 2, 100});
    EXPECT_EQ(bitmap.ClipRect(), (RRect{0, 1, 2, 2}));

    bitmap.SetSize({4, 3});
    EXPECT_EQ(*bitmap.At(3, 2), (RColor{1, 2, 3, 4}));
    EXPECT_EQ(bitmap.ClipRect(), (RRect{0, 1, 2, 2}));
    for (const RSize nothing : {RSize{0, 5}, RSize{-1, 10}}) {
        bitmap.SetSize(nothing);
        EXPECT_EQ(bitmap.Size(), RSize());
        EXPECT_EQ(bitmap.ClipRect(), RRect());
        EXPECT_TRUE(bitmap.IsEmpty());
    }
    EXPECT_THROW(bitmap.SetSize({65'536, 65'536}), std::bad_alloc);
    EXPECT_TRUE(bitmap.IsEmpty());
}

// Copies random rectangles, also within one bitmap, and compares with a copy pixel by pixel.
TEST(RBitmap, CopiesWhatBothBitmapsHave) {
    std::mt19937 random(1);
    const auto between = [&](int low, int high) {
        return low + static_cast<int32_t>(random() % (high - low + 1));
    };
    const RBitmap other = MakeNoise({9, 7}, 2);
    for (int round = 0; round < 5000; ++round) {
        RBitmap bitmap = MakeNoise({12, 10}, 3);
        bitmap.SetClipRect({between(-2, 3), between(-2, 3), between(5, 13), between(5, 11)});
        const RBitmap before = bitmap;
        const RBitmap& source = round % 2 ? bitmap : other;
        const RBitmap sourceBefore = source;
        const RRect area = {between(-4, 12), between(-4, 10), between(-4, 14), between(-4, 12)};
        const RPoint origin = {between(-4, 12), between(-4, 10)};

        const RRect copied = bitmap.CopyRect(area, source, origin);
        for (int32_t y = 0; y < 10; ++y) {
            for (int32_t x = 0; x < 12; ++x) {
                const RPoint from = RPoint{x, y} - area.Corner() + origin;
                const bool isCopied = area.Contains({x, y}) && bitmap.ClipRect().Contains({x, y}) &&
                                      sourceBefore.Bounds().Contains(from);
                ASSERT_EQ(copied.Contains({x, y}), isCopied);
                ASSERT_EQ(*bitmap.At(x, y), isCopied ? *sourceBefore.At(from.x, from.y) : *before.At(x, y));
            }
        }
    }
}

TEST(RBitmap, KeepsItsCornersInAnotherSize) {
    const RBitmap before = MakeNoise({10, 10}, 1);
    RBitmap bitmap = before;
    const auto keep = [](RColor pixel) { return pixel; };
    bitmap.SetClipRect({1, 1, 2, 2});
    for (const RSize same : {RSize{10, 10}, RSize{}}) {
        bitmap.Resample(same);
        ExpectPixels(before, bitmap, keep);
    }
    bitmap.Resample({28, 5});
    EXPECT_EQ(bitmap.ClipRect(), (RRect{0, 0, 27, 4}));
    // The corners keep their colors, except for what two interpolations take away.
    for (const RPoint corner : {RPoint{0, 0}, RPoint{1, 1}}) {
        const RColor old = *before.At(corner.x * 9, corner.y * 9);
        const RColor now = *bitmap.At(corner.x * 27, corner.y * 4);
        EXPECT_NEAR(now.red, old.red, 2);
        EXPECT_NEAR(now.alpha, old.alpha, 2);
    }
}

TEST(RBitmap, TakesAnotherHueOrBecomesGrey) {
    const RBitmap before = MakeNoise({40, 25}, 4);
    for (const RColor tint : {RColor{10, 200, 90, 255}, RColor{10, 200, 90, 100}, RColor{250, 0, 30, 0}}) {
        RBitmap bitmap = before;
        bitmap.Colorize(tint);
        ExpectPixels(before, bitmap, [&](RColor old) {
            const RColor::HSV hsv = old.GetHSV();
            return Mix(old, RColor::FromHSV({tint.GetHSV().hue, hsv.saturation, hsv.value}, 0), tint.alpha);
        });
        bitmap = before;
        bitmap.ColorizeWithSaturation(tint);
        ExpectPixels(before, bitmap, [&](RColor old) {
            const RColor::HSV hsv = tint.GetHSV();
            return Mix(old, RColor::FromHSV({hsv.hue, hsv.saturation, old.Brightest()}, 0), tint.alpha);
        });
    }
    RBitmap bitmap = before;
    bitmap.ChangeSaturation(0, 0);
    ExpectPixels(before, bitmap, [](RColor old) {
        const uint8_t value = old.Brightest();
        return RColor{value, value, value, old.alpha};
    });
}

TEST(RBitmap, ChangesItsContrastAndBrightness) {
    const struct {
        int32_t contrast, brightness;
        uint8_t of0, of100, of200;
    } cases[] = {{255, 0, 0, 100, 200}, {0, 0, 127, 127, 127}, {510, 0, 0, 73, 255}, {255, -50, 0, 50, 150}};
    for (const auto& [contrast, brightness, of0, of100, of200] : cases) {
        RBitmap bitmap({1, 1});
        *bitmap.At(0, 0) = {0, 100, 200, 30};
        bitmap.ChangeContrastBrightness(contrast, brightness);
        EXPECT_EQ(*bitmap.At(0, 0), (RColor{of0, of100, of200, 30}));
    }
}

TEST(RBitmap, SmoothMixesAPixelWithItsNeighbours) {
    RBitmap bitmap({4, 3});
    *bitmap.At(1, 1) = {255, 0, 0, 100};
    bitmap.Smooth(0.2f);  // 51 of 255 parts come from the neighbors
    EXPECT_EQ(*bitmap.At(1, 1), (RColor{203, 0, 0, 79}));
    EXPECT_EQ(*bitmap.At(2, 1), (RColor{9, 0, 0, 3}));  // a quarter of the neighbor's new value
    EXPECT_EQ(*bitmap.At(0, 1), RColor());
}
