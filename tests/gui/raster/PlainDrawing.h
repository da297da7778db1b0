#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "gui/raster/drawing/RDrawerToRBitmap.h"

// The rules of drawing in their simplest form: one pixel after the other, and one channel after the other.
// The real drawing must give the same pixels.
inline RColor PlainRule(RColorOp op, RColor target, RColor source, int coverage) {
    const int w = (source.alpha + 1) * coverage >> 8;
    const int value = target.Brightest(), sourceValue = source.Brightest();
    const RColor recolored =
        RColor::FromHSV({source.GetHSV().hue, target.GetHSV().saturation, target.GetHSV().value}, 0);
    const auto mix = [&](int x, int d) { return (x * w + d * (255 - w)) >> 8; };
    const auto rescale = [&](int d, int newValue) { return value == 0 ? newValue : d * newValue / value; };

    const auto channel = [&](uint8_t RColor::*which) -> int {
        const int d = target.*which, s = source.*which;
        const int gain = (s + 1) * w >> 8, loss = (256 - s) * w >> 8;
        switch (op) {
            case RColorOp::None:
                return d;
            case RColorOp::Alphablend:
                return mix(s, d);
            case RColorOp::Modulate:
                return mix((d + 1) * s >> 8, d);
            case RColorOp::Copy:
                return s;
            case RColorOp::Overlay:
                return target.alpha == 0 ? s : mix(s, d);
            case RColorOp::Color:
                return mix(recolored.*which, d);
            case RColorOp::Invert:
                return mix(255 - d, d);
            case RColorOp::Add:
                return std::min(255, d + gain);
            case RColorOp::Subtract:
                return std::max(0, d - gain);
            case RColorOp::Lighten:
                return rescale(d, std::min(255, value + ((sourceValue + 1) * w >> 8)));
            case RColorOp::Darken:
                return rescale(d, std::max(0, value - ((256 - sourceValue) * w >> 8)));
            case RColorOp::Difference:
                return mix(std::max(0, s - d), d);
            case RColorOp::IncContrast:
                return mix(std::clamp(127 + (d - 127) * (4335 - 16 * s) / 255, 0, 255), d);
            case RColorOp::DecContrast:
                return mix(127 + (d - 127) * s / 255, d);
            case RColorOp::LightenByContrast:
                return gain == 255 ? 255 : std::min(255, d * 255 / (255 - gain));
            case RColorOp::DarkenByContrast:
                return loss == 255 ? 0 : std::max(0, (d - loss) * 255 / (255 - loss));
            case RColorOp::AddAndOverflow:
                return (d + s) % 256;
        }
        return -1;
    };
    const int alpha = op == RColorOp::Copy      ? w
                      : op == RColorOp::Overlay ? std::min(target.alpha + w, 255)
                                                : target.alpha;
    return {static_cast<uint8_t>(channel(&RColor::blue)), static_cast<uint8_t>(channel(&RColor::green)),
            static_cast<uint8_t>(channel(&RColor::red)), static_cast<uint8_t>(alpha)};
}

// The rule for a pixel of a picture. Transparent pixels change nothing if the operation uses alpha.
inline RColor PlainPictureRule(RColorOp op, RColor target, RColor source, int opacity) {
    const bool usesAlpha = op != RColorOp::Copy && op != RColorOp::AddAndOverflow;
    return source.alpha == 0 && usesAlpha ? target : PlainRule(op, target, source, opacity);
}

class RandomColors {
public:
    explicit RandomColors(int seed) : random(static_cast<uint32_t>(seed)) {}

    int Number(int from, int to) { return std::uniform_int_distribution(from, to)(random); }
    // Often returns 0 or 255, where the rules have the most special cases.
    uint8_t Byte() { return static_cast<uint8_t>(Number(0, 2) ? Number(0, 255) : Number(0, 1) * 255); }
    RColor Color() { return {Byte(), Byte(), Byte(), Byte()}; }

private:
    std::mt19937 random;
};

// A small picture of random pixels with a random clip rectangle, and a random color. Tests draw everything
// twice: with the kernels into `bitmap`, and pixel by pixel with Plot.
class TwoPictures : public RandomColors {
public:
    explicit TwoPictures(int seed)
        : RandomColors(seed), op(static_cast<RColorOp>(seed % REnumCount<RColorOp>)) {
        bitmap = MakeBitmap(40);
        // In every other picture, the whole area may be drawn on.
        if (seed / REnumCount<RColorOp> % 2) bitmap.SetClipRect(Rect());
        plain = bitmap;
        color = Color();
    }

    // Returns a position inside the picture or not far from it.
    RPoint Point() { return {Number(-20, bitmap.Width() + 20), Number(-20, bitmap.Height() + 20)}; }
    RRect Rect() {
        const RPoint corner = Point();
        return RRect::FromCorner(corner, {Number(1, 50), Number(1, 50)});
    }
    RBitmap MakeBitmap(int largest) {
        RBitmap made({Number(1, largest), Number(1, largest)});
        for (int y = 0; y < made.Height(); ++y)
            for (int x = 0; x < made.Width(); ++x)
                *made.At(x, y) = Color();
        return made;
    }

    RPaint Paint() { return {bitmap, color, op}; }
    void Plot(int x, int y, int coverage) { Plot(x, y, PlainRule, color, coverage); }
    // Plots a pixel of a picture. The alpha of `color` is its opacity.
    void Plot(int x, int y, RColor source) { Plot(x, y, PlainPictureRule, source, color.alpha); }
    // Plots every pixel for which `getPixel` returns a coverage, or the color of a picture.
    template <class GetPixel>
    void PlotAll(const GetPixel& getPixel) {
        for (int y = 0; y < plain.Height(); ++y)
            for (int x = 0; x < plain.Width(); ++x)
                if (const auto pixel = getPixel(x, y)) Plot(x, y, *pixel);
    }

    testing::AssertionResult AreSame() const {
        const auto number = [](RColor c) { return c.alpha << 24 | c.red << 16 | c.green << 8 | c.blue; };
        for (int y = 0; y < plain.Height(); ++y)
            for (int x = 0; x < plain.Width(); ++x)
                if (*bitmap.At(x, y) != *plain.At(x, y))
                    return testing::AssertionFailure()
                           << "at " << x << ", " << y << " " << RGetEnumName(op).ConvertToUTF8() << std::hex
                           << " gave " << number(*bitmap.At(x, y)) << " for " << number(*plain.At(x, y));
        return testing::AssertionSuccess();
    }

    RBitmap bitmap, plain;
    RColor color;
    RColorOp op;

private:
    void Plot(int x, int y, decltype(PlainRule)& rule, RColor source, int coverage) {
        if (!plain.ClipRect().Contains({x, y})) return;
        RColor& pixel = *plain.At(x, y);
        pixel = rule(op, pixel, source, coverage);
    }
};
