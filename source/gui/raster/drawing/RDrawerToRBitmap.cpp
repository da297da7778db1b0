#include "gui/raster/drawing/RDrawerToRBitmap.h"

#include <algorithm>
#include <array>

namespace {

// Returns whether the colour should hide what is below it. Nearly opaque colours count as opaque.
bool IsOpaque(RColor color, RColorOp op) {
    return op == RColorOp::Copy || (op == RColorOp::Alphablend && color.alpha >= 240);
}

RColor Opaque(RColor color) {
    return {color.blue, color.green, color.red, 255};
}

// Returns the colour at a position in a gradient.
RColor GetGradientColor(RColor first, RColor second, int64_t start, int64_t end, int64_t position) {
    const auto weight = static_cast<uint8_t>((position - start) * 255 / std::max<int64_t>(end - start, 1));
    RColor mixed;
    RMixRows(&mixed, 1, &first, &second, &weight);
    return mixed;
}

}  // namespace

void RDrawerToRBitmap::RectangleKernel(const RPaint& paint, const RRect& area) {
    // The sides may be in the wrong order.
    const auto [left, right] = std::minmax(area.left, area.right);
    const auto [top, bottom] = std::minmax(area.top, area.bottom);
    paint.Fill(left, top, right, top);
    paint.Fill(left, bottom, right, bottom);
    paint.Fill(left, int64_t{top} + 1, left, int64_t{bottom} - 1);
    paint.Fill(right, int64_t{top} + 1, right, int64_t{bottom} - 1);
}

void RDrawerToRBitmap::Rectangle(const RRect& area, RColor color, RColorOp op) {
    if (IsOpaque(color, op))
        RectangleKernel(Paint(Opaque(color), RColorOp::Copy), area);
    else
        RectangleKernel(Paint(color, op), area);
}

void RDrawerToRBitmap::FillRectangle(const RRect& area, RColor color, RColorOp op) {
    // Blending would darken even an opaque colour slightly.
    if (op == RColorOp::Alphablend && color.alpha == 255) op = RColorOp::Copy;
    Paint(color, op).Fill(area.left, area.top, area.right, area.bottom);
}

void RDrawerToRBitmap::FillRectangleGradient(const RRect& area, RColor first, RColor second,
                                             RGradientDirection direction, RColorOp op) {
    const RRect visible = area.Intersection(target->ClipRect());
    const bool isHorizontal = direction == RGradientDirection::LeftToRight;
    const RPaint paint = Paint(uint8_t{255}, op);
    std::array<RColor, 256> row;
    for (int32_t x = visible.left; x <= visible.right; x += static_cast<int32_t>(row.size())) {
        const int32_t count = std::min(visible.right - x + 1, static_cast<int32_t>(row.size()));
        for (int32_t i = 0; isHorizontal && i < count; ++i)
            row[i] = GetGradientColor(first, second, area.left, area.right, x + i);
        for (int32_t y = visible.top; y <= visible.bottom; ++y) {
            if (!isHorizontal)
                std::fill_n(row.begin(), count, GetGradientColor(first, second, area.top, area.bottom, y));
            paint.Row({x, y}, count, row.data());
        }
    }
}

void RDrawerToRBitmap::RoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op) {
    RoundRectangleKernel(Paint(color, op), area, radius);
}

void RDrawerToRBitmap::FillRoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op) {
    FillRoundRectangleKernel(Paint(color, op), area, radius);
}

void RDrawerToRBitmap::Circle(RPoint center, int32_t radius, RColor color, RColorOp op) {
    CircleKernel(Paint(color, op), center, radius);
}

void RDrawerToRBitmap::FillCircle(RPoint center, int32_t radius, RColor color, RColorOp op) {
    FillCircleKernel(Paint(color, op), center, radius);
}

RColor RDrawerToRBitmap::GetPixel(RPoint point) const noexcept {
    return target->ClipRect().Contains(point) ? *target->At(point.x, point.y) : RColor{0, 0, 0, 255};
}

void RDrawerToRBitmap::SetPixel(RPoint point, RColor color) noexcept {
    if (target->ClipRect().Contains(point)) *target->At(point.x, point.y) = color;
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

void RDrawerToRBitmap::AlphaMask(const RRect& area, const RAlphaMask& mask, RPoint origin, RColor color,
                                 RColorOp op) {
    AlphaMaskKernel(Paint(color, op), area, mask, origin);
}
