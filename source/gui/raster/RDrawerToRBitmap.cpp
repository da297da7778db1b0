#include "gui/raster/RDrawerToRBitmap.h"

#include <algorithm>
#include <array>

namespace {

// Whether a colour is to hide what is below it, be it only nearly opaque.
bool IsOpaque(RColor colour, RColorOp op) {
    return op == RColorOp::Copy || (op == RColorOp::Alphablend && colour.alpha >= 240);
}

RColor Opaque(RColor colour) {
    return {colour.blue, colour.green, colour.red, 255};
}

// The colour at one place of a gradient.
RColor GetGradientColour(RColor first, RColor second, int64_t start, int64_t end, int64_t place) {
    const auto part = static_cast<uint8_t>((place - start) * 255 / std::max<int64_t>(end - start, 1));
    RColor mixed;
    RMixRows(&mixed, 1, &first, &second, &part);
    return mixed;
}

}  // namespace

void RDrawerToRBitmap::RectangleKernel(const RPaint& paint, const RRect& area) {
    // With its sides in the wrong order it is the same rectangle.
    const auto [left, right] = std::minmax(area.left, area.right);
    const auto [top, bottom] = std::minmax(area.top, area.bottom);
    paint.Fill(left, top, right, top);
    paint.Fill(left, bottom, right, bottom);
    paint.Fill(left, int64_t{top} + 1, left, int64_t{bottom} - 1);
    paint.Fill(right, int64_t{top} + 1, right, int64_t{bottom} - 1);
}

void RDrawerToRBitmap::Rectangle(const RRect& area, RColor colour, RColorOp op) {
    if (IsOpaque(colour, op))
        RectangleKernel(Paint(Opaque(colour), RColorOp::Copy), area);
    else
        RectangleKernel(Paint(colour, op), area);
}

void RDrawerToRBitmap::FillRectangle(const RRect& area, RColor colour, RColorOp op) {
    // Mixing would make even an opaque colour a little darker.
    if (op == RColorOp::Alphablend && colour.alpha == 255) op = RColorOp::Copy;
    Paint(colour, op).Fill(area.left, area.top, area.right, area.bottom);
}

void RDrawerToRBitmap::FillRectangleGradient(const RRect& area, RColor first, RColor second,
                                             RGradientDirection direction, RColorOp op) {
    const RRect visible = area.Intersection(target->ClipRect());
    const bool isLevel = direction == RGradientDirection::LeftToRight;
    const RPaint paint = Paint(uint8_t{255}, op);
    std::array<RColor, 256> row;
    for (int32_t x = visible.left; x <= visible.right; x += static_cast<int32_t>(row.size())) {
        const int32_t count = std::min(visible.right - x + 1, static_cast<int32_t>(row.size()));
        for (int32_t i = 0; isLevel && i < count; ++i)
            row[i] = GetGradientColour(first, second, area.left, area.right, x + i);
        for (int32_t y = visible.top; y <= visible.bottom; ++y) {
            if (!isLevel)
                std::fill_n(row.begin(), count, GetGradientColour(first, second, area.top, area.bottom, y));
            paint.Row({x, y}, count, row.data());
        }
    }
}

void RDrawerToRBitmap::RoundRectangle(const RRect& area, int32_t radius, RColor colour, RColorOp op) {
    RoundRectangleKernel(Paint(colour, op), area, radius);
}

void RDrawerToRBitmap::FillRoundRectangle(const RRect& area, int32_t radius, RColor colour, RColorOp op) {
    FillRoundRectangleKernel(Paint(colour, op), area, radius);
}

void RDrawerToRBitmap::Circle(RPoint centre, int32_t radius, RColor colour, RColorOp op) {
    CircleKernel(Paint(colour, op), centre, radius);
}

void RDrawerToRBitmap::FillCircle(RPoint centre, int32_t radius, RColor colour, RColorOp op) {
    FillCircleKernel(Paint(colour, op), centre, radius);
}

RColor RDrawerToRBitmap::GetPixel(RPoint point) const noexcept {
    return target->ClipRect().Contains(point) ? *target->At(point.x, point.y) : RColor{0, 0, 0, 255};
}

void RDrawerToRBitmap::SetPixel(RPoint point, RColor colour) noexcept {
    if (target->ClipRect().Contains(point)) *target->At(point.x, point.y) = colour;
}

void RDrawerToRBitmap::PatBlt(const RRect& area, const RBitmap& pattern, const RRect& tile, uint8_t opacity,
                              RColorOp op) {
    PatBltKernel(Paint(opacity, op), area, pattern, tile);
}

void RDrawerToRBitmap::StretchBlt(const RRect& area, const RBitmap& source, const RRect& part,
                                  uint8_t opacity, RColorOp op) {
    StretchBltKernel(Paint(opacity, op), area, source, part);
}

void RDrawerToRBitmap::StretchBltH(const RRect& area, const RBitmap& source, const RRect& part,
                                   uint8_t opacity, RColorOp op) {
    StretchBltHKernel(Paint(opacity, op), area, source, part);
}

void RDrawerToRBitmap::StretchBltV(const RRect& area, const RBitmap& source, const RRect& part,
                                   uint8_t opacity, RColorOp op) {
    StretchBltVKernel(Paint(opacity, op), area, source, part);
}

void RDrawerToRBitmap::AlphaMask(const RRect& area, const RAlphaMask& mask, RPoint origin, RColor colour,
                                 RColorOp op) {
    AlphaMaskKernel(Paint(colour, op), area, mask, origin);
}
