#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "gui/raster/drawing/RLineClipping.h"

namespace {

// Walks along a line pixel by pixel and calls plot(pixel, coverage). If the line passes between two pixels,
// it calls this for both, and their coverages add up to 255.
template <class Plot>
void WalkLine(const RRect& clip, RPoint from, RPoint to, const Plot& plot) {
    if (!RClipLineToRect(clip, from, to)) return;
    const RPoint delta = to - from;
    const int64_t width = std::abs(delta.x), height = std::abs(delta.y);
    const bool isSteep = height >= width;
    const int64_t length = isSteep ? height : width, sidewaysLength = isSteep ? width : height;
    const int32_t right = delta.x < 0 ? -1 : 1, down = delta.y < 0 ? -1 : 1;
    const RPoint forward = isSteep ? RPoint{0, down} : RPoint{right, 0};
    const RPoint sideways = isSteep ? RPoint{right, 0} : RPoint{0, down};

    // The distance from the current pixel to the line, measured sideways. One pixel is 512 * length.
    int64_t distance = 0;
    for (RPoint pixel = from; pixel != to; pixel = pixel + forward) {
        const auto part = static_cast<int32_t>(distance / (2 * length));
        plot(pixel, static_cast<uint8_t>(255 - std::abs(part)));
        if (part > 0) plot(pixel + sideways, static_cast<uint8_t>(part));
        if (part < 0) plot(pixel - sideways, static_cast<uint8_t>(-part));
        distance += 512 * sidewaysLength;
        if (distance >= 256 * length) {
            distance -= 512 * length;
            pixel = pixel + sideways;
        }
    }
    plot(to, uint8_t{255});
}

// Draws a point at a fractional position by distributing its coverage over the four nearest pixels.
void DrawSample(const RPaint& paint, RPointF position) {
    const RPoint pixel = {static_cast<int32_t>(std::floor(position.x)),
                          static_cast<int32_t>(std::floor(position.y))};
    const auto right = static_cast<int32_t>((position.x - pixel.x) * 255);
    const auto below = static_cast<int32_t>((position.y - pixel.y) * 255);
    const auto part = [](int32_t horizontal, int32_t vertical) {
        return static_cast<uint8_t>(horizontal * vertical >> 8);
    };
    const uint8_t coverage[] = {part(256 - right, 255 - below), part(right + 1, 255 - below),
                                part(256 - right, below), part(right + 1, below)};
    paint.Mask({pixel.x, pixel.y, pixel.x + 1, pixel.y + 1}, coverage, 2, true);
}

}  // namespace

void RDrawerToRBitmap::LineKernel(const RPaint& paint, RPoint from, RPoint to) {
    WalkLine(paint.ClipRect(), from, to,
             [&](RPoint pixel, uint8_t coverage) { paint.Pixel(pixel.x, pixel.y, coverage); });
}

void RDrawerToRBitmap::TreeLineKernel(RBitmap& bitmap, RPoint from, RPoint to, RColor even, RColor odd) {
    const RPaint paints[] = {{bitmap, even, RColorOp::Alphablend}, {bitmap, odd, RColorOp::Alphablend}};
    WalkLine(bitmap.ClipRect(), from, to,
             [&](RPoint pixel, uint8_t) { paints[(pixel.x + pixel.y) & 1].Pixel(pixel.x, pixel.y, 255); });
}

// Draws one point for each pixel of the line's length. The points are counted from the start of the whole
// line even if it is clipped, so that a part that is repainted looks the same as before.
void RDrawerToRBitmap::AntialiasedLineKernel(const RPaint& paint, RPointF from, RPointF to) {
    const auto getDistance = [](RPointF a, RPointF b) { return std::hypot(b.x - a.x, b.y - a.y); };
    if (from.x > to.x) std::swap(from, to);
    // If the line is nearly vertical, its x coordinates hardly differ, so y decides which end comes first.
    const bool isVertical = to.x - from.x < 0.001 * getDistance(from, to);
    if (isVertical && from.y > to.y) std::swap(from, to);
    RPointF a = from, b = to;
    if (!RClipLineToRectF(paint.ClipRect().Shrunk({-1, -1}), a, b)) return;

    constexpr double farthest = 1e6, rounding = 1e-9;
    if (std::max(getDistance(from, a), getDistance(from, b)) > farthest) from = a, to = b;
    const double length = std::max(getDistance(from, to), rounding);
    const RPointF step{(to.x - from.x) / length, (to.y - from.y) / length};
    const double first = std::floor(std::min(getDistance(from, a), getDistance(from, b)));
    const double last = std::floor(std::max(getDistance(from, a), getDistance(from, b)) + rounding);
    RPointF position{from.x + first * step.x, from.y + first * step.y};
    for (double point = first; point <= last; ++point, position = {position.x + step.x, position.y + step.y})
        DrawSample(paint, position);
}

void RDrawerToRBitmap::LineTo(RPoint point, RColor color, RColorOp op) {
    if (op == RColorOp::None || point == target->pen) return;
    LineKernel(Paint(color, op), target->pen, point);
    target->pen = point;
}

// Draws an open line: the last point is not connected to the first.
void RDrawerToRBitmap::PolyLine(const RPointList& points, RColor color, RColorOp op) {
    if (op == RColorOp::None || points.empty()) return;
    target->pen = points.front();
    const RPaint paint = Paint(color, op);
    for (const RPoint point : points) {
        if (point != target->pen) LineKernel(paint, target->pen, point);
        target->pen = point;
    }
}

void RDrawerToRBitmap::LineToF(RPointF point, RColor color, RColorOp op) {
    if (op == RColorOp::None || point == target->penF) return;
    AntialiasedLineKernel(Paint(color, op), target->penF, point);
    target->penF = point;
}
