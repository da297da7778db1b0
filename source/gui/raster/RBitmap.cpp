#include "gui/raster/RBitmap.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <new>

#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "values/RRounding.h"

void RBitmap::SetSize(RSize newSize) {
    if (newSize == size) return;
    std::vector<RColor> memory = std::move(pixels);  // keeps the buffer, because new memory is slow
    Clear();
    if (newSize.IsEmpty()) return;
    const size_t pixelCount = size_t(newSize.width) * size_t(newSize.height);
    if (pixelCount > maximalPixelCount) throw std::bad_alloc();
    memory.assign(pixelCount, {});
    pixels = std::move(memory);
    size = newSize;
    clip = Bounds();
}

RRect RBitmap::CopyRect(const RRect& area, const RBitmap& source, RPoint origin) noexcept {
    const RPoint shift = area.Corner() - origin;
    const RRect copied = area.Intersection(clip).Intersection(source.Bounds().Moved(shift));
    if (copied.IsEmpty()) return copied;

    const auto copyRow = [&](int32_t y) {
        std::memmove(At(copied.left, y), source.At(copied.left - shift.x, y - shift.y),
                     size_t(copied.Width()) * sizeof(RColor));
    };
    // If the source is this bitmap, no row may be overwritten before it has been copied.
    if (shift.y <= 0) {
        for (int32_t y = copied.top; y <= copied.bottom; ++y)
            copyRow(y);
    } else {
        for (int32_t y = copied.bottom; y >= copied.top; --y)
            copyRow(y);
    }
    return copied;
}

void RBitmap::Resample(RSize newSize) {
    if (newSize == size || newSize == RSize()) return;
    RBitmap stretched(newSize);
    RDrawerToRBitmap(stretched).StretchBlt(stretched.Bounds(), *this, Bounds(), 255, RColorOp::Copy);
    *this = std::move(stretched);
}

void RBitmap::FlipVertically() noexcept {
    for (int32_t upper = 0, lower = size.height - 1; upper < lower; ++upper, --lower)
        std::swap_ranges(At(0, upper), At(0, upper) + size.width, At(0, lower));
}

void RBitmap::Colorize(RColor tint) noexcept {
    const RSpanFunctions& draw = RGetSpanFunctions(RColorOp::Color);
    for (int32_t y = 0; y < size.height; ++y)
        draw.solid(At(0, y), size.width, tint, 255);
}

void RBitmap::ColorizeWithSaturation(RColor tint) {
    const RColor::HSV hsv = tint.GetHSV();
    std::array<RColor, 256> tinted;  // indexed by the pixel's HSV value
    for (size_t value = 0; value < tinted.size(); ++value)
        tinted[value] = RColor::FromHSV({hsv.hue, hsv.saturation, static_cast<uint8_t>(value)}, 255);

    const RSpanFunctions& draw = RGetSpanFunctions(RColorOp::Alphablend);
    std::vector<RColor> colors(static_cast<size_t>(size.width));
    for (int32_t y = 0; y < size.height; ++y) {
        RColor* const row = At(0, y);
        std::transform(row, row + size.width, colors.begin(),
                       [&](RColor pixel) { return tinted[pixel.Brightest()]; });
        draw.row(row, size.width, colors.data(), tint.alpha);
    }
}

void RBitmap::ChangeSaturation(int32_t offset, float factor) noexcept {
    for (RColor& pixel : pixels) {
        const auto [hue, saturation, value] = pixel.GetHSV();
        const double changed = RNarrow<int32_t>(saturation * factor) + static_cast<double>(offset);
        pixel = RColor::FromHSV({hue, RNarrow<uint8_t>(changed), value}, pixel.alpha);
    }
}

void RBitmap::ChangeContrastBrightness(int32_t contrast, int32_t brightness) noexcept {
    std::array<uint8_t, 256> changed;
    for (int value = 0; value < 256; ++value) {
        const int64_t stretched = int64_t{value - 127} * contrast / 255 + brightness + 127;
        changed[static_cast<size_t>(value)] = static_cast<uint8_t>(std::clamp<int64_t>(stretched, 0, 255));
    }
    for (RColor& pixel : pixels)
        pixel = {changed[pixel.blue], changed[pixel.green], changed[pixel.red], pixel.alpha};
}

void RBitmap::Smooth(float amount) noexcept {
    const int weight = RNarrow<uint8_t>(amount * 255);
    for (int32_t y = 1; y < size.height - 1; ++y) {
        const RColor* const above = At(0, y - 1);
        const RColor* const below = At(0, y + 1);
        RColor* const row = At(0, y);
        for (int32_t x = 1; x < size.width - 1; ++x) {
            const auto smooth = [&](uint8_t RColor::*channel) {
                const int neighbours = (above[x].*channel >> 2) + (below[x].*channel >> 2) +
                                       (row[x - 1].*channel >> 2) + (row[x + 1].*channel >> 2);
                const int mixed = neighbours * weight + row[x].*channel * (255 - weight);
                row[x].*channel = static_cast<uint8_t>(mixed >> 8);
            };
            smooth(&RColor::blue);
            smooth(&RColor::green);
            smooth(&RColor::red);
            smooth(&RColor::alpha);
        }
    }
}

RAlphaMask RBitmap::ExtractAlphaMask() const {
    RAlphaMask mask(size);
    for (int32_t y = 0; y < size.height; ++y)
        std::transform(At(0, y), At(0, y) + size.width, mask.At(0, y),
                       [](RColor pixel) { return pixel.alpha; });
    return mask;
}
