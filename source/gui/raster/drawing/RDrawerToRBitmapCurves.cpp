#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

// Draws four quarters of a circle, each around one corner of the given rectangle. If the rectangle is a
// single pixel, they form a whole circle. The two pixels on either side of the exact line share the coverage.
// The caller draws the pixels straight above, below and beside the centres.
void DrawArcs(const RPaint& paint, int64_t left, int64_t top, int64_t right, int64_t bottom, int64_t radius) {
    constexpr int64_t largest = 100'000;  // single precision is too coarse for larger ones
    if (radius == 0 || std::abs(radius) > largest) return;
    const auto plot = [&](int64_t x, int64_t y, uint8_t coverage) {
        paint.Pixel(right + x, bottom + y, coverage);
        paint.Pixel(right + x, top - y, coverage);
        paint.Pixel(left - x, bottom + y, coverage);
        paint.Pixel(left - x, top - y, coverage);
    };
    // Draws each quarter from both ends at once, until they meet on the diagonal.
    for (int64_t step = 1;; ++step) {
        const float exact = std::sqrt(static_cast<float>(radius * radius - step * step));
        const auto outer = static_cast<int64_t>(exact + 1.0f);
        const float excess = std::abs(static_cast<float>(outer) - exact);
        const auto coverage = static_cast<uint8_t>(255.0f - excess * 255.0f);
        plot(step, outer, coverage);
        if (outer <= step) return;
        plot(outer, step, coverage);
        if (coverage != 255) plot(step, outer - 1, 255 - coverage);
        if (outer == step + 1) return;
        if (coverage != 255) plot(outer - 1, step, 255 - coverage);
    }
}

// Returns how much of a pixel a filled circle covers: all of it up to the radius, and nothing from one pixel
// further out. Column and row are counted from the centre.
uint8_t GetDiscCoverage(int64_t radius, int64_t column, int64_t row) {
    const float distance = std::sqrt(static_cast<float>(column * column + row * row));
    return static_cast<uint8_t>(std::clamp(static_cast<float>(radius) - distance + 1.0f, 0.0f, 1.0f) *
                                255.0f);
}

}  // namespace

void RDrawerToRBitmap::CircleKernel(const RPaint& paint, RPoint center, int32_t radius) {
    const RRect& clip = paint.ClipRect();
    const int64_t x = center.x, y = center.y;
    if (x - radius > clip.right || x + radius < clip.left || y - radius > clip.bottom ||
        y + radius < clip.top)
        return;
    paint.Pixel(x, y + radius, 255);
    paint.Pixel(x, y - radius, 255);
    paint.Pixel(x + radius, y, 255);
    paint.Pixel(x - radius, y, 255);
    DrawArcs(paint, x, y, x, y, radius);
}

void RDrawerToRBitmap::FillCircleKernel(const RPaint& paint, RPoint center, int32_t radius) {
    if (radius <= 0) return;
    const RRect& clip = paint.ClipRect();
    const int64_t x = center.x, y = center.y, squared = int64_t{radius} * radius;
    const int64_t firstRow = std::max<int64_t>(clip.top - y, -radius);
    const int64_t lastRow = std::min<int64_t>(clip.bottom - y, radius);
    for (int64_t row = firstRow; row <= lastRow; ++row) {
        const double nearer = static_cast<double>(std::abs(row)) - 0.5;
        const auto difference = static_cast<float>(static_cast<double>(squared) - nearer * nearer);
        const auto halfWidth = static_cast<int64_t>(std::sqrt(difference) + 0.5f);
        const int64_t first = std::max(-halfWidth, clip.left - x), last = std::min(halfWidth, clip.right - x);
        const auto shade = [&](int64_t column) {
            paint.Pixel(x + column, y + row, GetDiscCoverage(radius, column, row));
        };
        // In the first and last row, any pixel may lie on the soft edge, in all others only the two ends.
        if (row == lastRow || (row == firstRow && row < 0)) {
            for (int64_t column = first; column <= last; ++column)
                shade(column);
            continue;
        }
        if (first > last) continue;
        shade(first);
        paint.Fill(x + first + 1, y + row, x + last - 1, y + row);
        if (last > first) shade(last);
    }
}

namespace {

// The centres of a rounded rectangle's corners.
struct Corners {
    Corners(const RRect& area, int32_t requestedRadius)
        : radius(std::min({int64_t{requestedRadius}, (int64_t{area.right} - area.left) / 2,
                           (int64_t{area.bottom} - area.top) / 2})),
          left(area.left + radius),
          top(area.top + radius),
          right(area.right - radius),
          bottom(area.bottom - radius) {}
    int64_t radius, left, top, right, bottom;
};

}  // namespace

void RDrawerToRBitmap::RoundRectangleKernel(const RPaint& paint, const RRect& area, int32_t requestedRadius) {
    const Corners corners(area, requestedRadius);
    paint.Fill(corners.left, area.top, corners.right, area.top);
    paint.Fill(corners.left, area.bottom, corners.right, area.bottom);
    paint.Fill(area.left, corners.top, area.left, corners.bottom);
    paint.Fill(area.right, corners.top, area.right, corners.bottom);
    DrawArcs(paint, corners.left, corners.top, corners.right, corners.bottom, corners.radius);
}

void RDrawerToRBitmap::FillRoundRectangleKernel(const RPaint& paint, const RRect& area,
                                                int32_t requestedRadius) {
    const Corners corners(area, requestedRadius);
    const int64_t radius = corners.radius;
    if (radius <= 0) return paint.Fill(area.left, area.top, area.right, area.bottom);

    paint.Fill(area.left, corners.top, area.right, corners.bottom);
    const int32_t lastRow = std::min(area.bottom, paint.ClipRect().bottom);
    for (int32_t y = std::max(area.top, paint.ClipRect().top); y <= lastRow; ++y) {
        const int64_t row = std::max(corners.top - y, y - corners.bottom);
        if (row <= 0) continue;
        const float nearer = static_cast<float>(row) - 0.5f;
        const float difference = static_cast<float>(radius * radius) - nearer * nearer;
        const auto extent = static_cast<int64_t>(std::sqrt(difference) + 0.99f);
        // The soft edge covers the whole corner in the first and last row, and only the ends in all others.
        const int64_t shaded = row == radius ? 1 : extent;
        for (int64_t column = shaded; column <= extent; ++column) {
            paint.Pixel(corners.left - column, y, GetDiscCoverage(radius, column, row));
            paint.Pixel(corners.right + column, y, GetDiscCoverage(radius, column, row));
        }
        paint.Fill(corners.left - shaded + 1, y, corners.right + shaded - 1, y);
    }
}
