#pragma once

#include <cstddef>

#include "gui/raster/RBitmap.h"
#include "gui/raster/RSpanFunctions.h"

// Draws pixels into a bitmap with one colour and one colour operation. Shapes determine which pixels they
// cover, and how much of each; pixels outside the bitmap's clip rectangle never change:
//
//     const RPaint paint(bitmap, color, RColorOp::Alphablend);
//     paint.Fill(left, y, right, y);  // a row of whole pixels
//     paint.Pixel(right + 1, y, 80);  // and its soft end
//
// Pictures have their own colours: for them, only the alpha of the paint's colour counts, as the opacity.
class RPaint {
public:
    RPaint(RBitmap& bitmap, RColor paintColor, RColorOp op) noexcept
        : target(bitmap), color(paintColor), draw(RGetSpanFunctions(op)) {}

    const RRect& ClipRect() const noexcept { return target.ClipRect(); }

    // Fills a rectangle of whole pixels. Draws nothing if left > right or top > bottom.
    void Fill(int64_t left, int64_t top, int64_t right, int64_t bottom) const noexcept;
    void Pixel(int64_t x, int64_t y, uint8_t coverage) const noexcept {
        const RRect& clip = ClipRect();
        if (x < clip.left || x > clip.right || y < clip.top || y > clip.bottom) return;
        draw.solid(target.At(static_cast<int32_t>(x), static_cast<int32_t>(y)), 1, color, coverage);
    }

    // Draws an area with a separate coverage for each pixel. `step` leads to the next row of `coverage`.
    void Mask(const RRect& area, const uint8_t* coverage, int32_t step, bool skipUncovered) const noexcept {
        const RRect visible = area.Intersection(ClipRect());
        if (visible.IsEmpty()) return;
        coverage += ptrdiff_t{visible.top - area.top} * step + (visible.left - area.left);
        draw.mask(target.At(visible.left, visible.top), target.Width(), visible.Size(), color, coverage, step,
                  skipUncovered);
    }
    // Draws a run of pixels in one row, each with its own colour.
    void Row(RPoint start, int32_t count, const RColor* source) const noexcept;

private:
    RBitmap& target;
    RColor color;
    const RSpanFunctions& draw;
};
