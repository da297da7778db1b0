#pragma once

#include <cstddef>

#include "gui/raster/RBitmap.h"
#include "gui/raster/RSpanFunctions.h"

// A colour on its way into a bitmap, and what it does to the pixels there. Shapes say which pixels they
// cover, and how much of each; nothing outside the bitmap's clip rectangle changes:
//
//     const RPaint paint(bitmap, color, RColorOp::Alphablend);
//     paint.Fill(left, y, right, y);  // a row of whole pixels
//     paint.Pixel(right + 1, y, 80);  // and its soft end
//
// Pictures bring their own colours: for them only the paint's alpha counts, as their opacity.
class RPaint {
public:
    RPaint(RBitmap& bitmap, RColor paintColor, RColorOp op) noexcept
        : target(bitmap), color(paintColor), draw(RGetSpanFunctions(op)) {}

    const RRect& ClipRect() const noexcept { return target.ClipRect(); }

    // A rectangle of whole pixels; an empty one if its sides are in the wrong order.
    void Fill(int64_t left, int64_t top, int64_t right, int64_t bottom) const noexcept;
    void Pixel(int64_t x, int64_t y, uint8_t coverage) const noexcept {
        const RRect& clip = ClipRect();
        if (x < clip.left || x > clip.right || y < clip.top || y > clip.bottom) return;
        draw.solid(target.At(static_cast<int32_t>(x), static_cast<int32_t>(y)), 1, color, coverage);
    }

    // A coverage for each pixel of an area; `step` leads from one row of them to the next.
    void Mask(const RRect& area, const uint8_t* coverage, int32_t step, bool skipUncovered) const noexcept {
        const RRect visible = area.Intersection(ClipRect());
        if (visible.IsEmpty()) return;
        coverage += ptrdiff_t{visible.top - area.top} * step + (visible.left - area.left);
        draw.mask(target.At(visible.left, visible.top), target.Width(), visible.Size(), color, coverage, step,
                  skipUncovered);
    }
    // A run of pixels in one row, each with a colour of its own.
    void Row(RPoint at, int32_t count, const RColor* source) const noexcept;

private:
    RBitmap& target;
    RColor color;
    const RSpanFunctions& draw;
};
