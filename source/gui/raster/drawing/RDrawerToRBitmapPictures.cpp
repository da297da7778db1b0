#include <algorithm>
#include <array>
#include <limits>

#include "gui/raster/RAlphaMask.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"

namespace {

// Rows that must be computed before they are drawn are processed in strips of this many columns, so that the
// buffers fit on the stack.
constexpr int32_t stripWidth = 512;
using Strip = std::array<RColor, stripWidth>;

int32_t ToInt32(int64_t number) {
    return static_cast<int32_t>(std::clamp<int64_t>(number, std::numeric_limits<int32_t>::min(),
                                                    std::numeric_limits<int32_t>::max()));
}

// The visible part of an area that shows pixels of a source, and the source pixel in the corner of that part.
// `origin` is the source pixel in the corner of the whole area.
struct VisiblePart {
    VisiblePart(const RRect& whole, const RRect& clip, RSize source, RPoint origin) {
        const int64_t left = int64_t{whole.left} - origin.x, top = int64_t{whole.top} - origin.y;
        const RRect sourceArea = {ToInt32(left), ToInt32(top), ToInt32(left + source.width - 1),
                                  ToInt32(top + source.height - 1)};
        area = whole.Intersection(clip).Intersection(sourceArea);
        first = {ToInt32(area.left - left), ToInt32(area.top - top)};
    }
    RRect area;
    RPoint first;
};

// A range of columns or rows, including the last one.
struct Range {
    int64_t first, last;
    bool IsEmpty() const { return first > last; }
};

// Maps the columns of a stretched picture to columns of its source, or its rows to rows.
class Axis {
public:
    // Stretches the part of the source over the whole area.
    static Axis Scaled(Range area, Range clip, Range part, int32_t sourceSize) {
        if (area.IsEmpty() || part.IsEmpty()) return {};
        auto first = static_cast<float>(part.first), last = static_cast<float>(part.last);
        const auto length = static_cast<float>(area.last - area.first);
        const float step = length != 0 ? (last - first) / length : 0;
        const float inverse = step != 0 ? 1 / step : 0;
        if (area.first < clip.first) {
            first += static_cast<float>(clip.first - area.first) * step;
            area.first = clip.first;
        }
        if (first < 0) {
            area.first -= static_cast<int64_t>(inverse * first);
            first = 0;
        }
        if (area.last > clip.last) {
            last -= static_cast<float>(area.last - clip.last) * step;
            area.last = clip.last;
        }
        const float remaining = static_cast<float>(sourceSize - 1) - first;
        if (remaining < 0) return {};
        if (last >= static_cast<float>(sourceSize))
            area.last = std::min(area.last, area.first + static_cast<int64_t>(remaining * inverse));
        return {area, sourceSize, first, step};
    }

    // Repeats the part of the source, beginning at the start of the area, even if that is clipped.
    static Axis Repeated(Range area, Range clip, Range part, int32_t sourceSize) {
        const int64_t start = area.first;
        part = {std::max<int64_t>(part.first, 0), std::min<int64_t>(part.last, sourceSize - 1)};
        if (part.IsEmpty()) return {};
        area = {std::max(area.first, clip.first), std::min(area.last, clip.last)};
        Axis axis(area, sourceSize, static_cast<float>(part.first), 1);
        axis.start = start;
        axis.period = part.last - part.first + 1;
        return axis;
    }

    int32_t First() const { return static_cast<int32_t>(visible.first); }
    int32_t Last() const { return static_cast<int32_t>(visible.last); }
    bool IsEmpty() const { return visible.IsEmpty(); }

    // A pixel of the source, and how much of the next pixel is mixed in, from 0 to 255.
    struct Position {
        int32_t pixel;
        uint8_t part;
    };
    Position At(int32_t column) const {
        const int64_t steps = period == 0 ? column - visible.first : (column - start) % period;
        const float at =
            std::min(static_cast<float>(steps) * step + first, static_cast<float>(sourceSize - 1));
        // The last pixel has no next one, so it is returned as the last but one with all of its next pixel.
        const int32_t pixel = std::clamp(static_cast<int32_t>(at), 0, std::max(sourceSize - 2, 0));
        return {pixel, static_cast<uint8_t>((at - static_cast<float>(pixel)) * 255)};
    }

private:
    Axis() = default;
    Axis(Range columns, int32_t size, float firstPixel, float pixelsPerColumn)
        : visible(columns), sourceSize(size), first(firstPixel), step(pixelsPerColumn) {}

    Range visible = {0, -1};
    int32_t sourceSize = 0;
    float first = 0;  // the source pixel at the start of `visible`, or of each repetition
    float step = 0;
    int64_t start = 0;
    int64_t period = 0;  // 0 if the source is not repeated
};

// Computes the rows of a stretched picture within one strip. It keeps the last even and the last odd source
// row that it has stretched horizontally, because neighbouring rows need the same ones.
class StretchedStrip {
public:
    StretchedStrip(const RBitmap& picture, const Axis& columns, int32_t firstColumn, int32_t columnCount)
        : source(picture), count(columnCount) {
        for (int32_t i = 0; i < count; ++i) {
            const auto [pixel, part] = columns.At(firstColumn + i);
            pixels[i] = pixel;
            weights[i] = part;
        }
    }

    const RColor* GetRow(Axis::Position position) {
        const RColor* const upper = Stretch(position.pixel);
        const RColor* const lower = Stretch(std::min(position.pixel + 1, source.Height() - 1));
        std::array<uint8_t, stripWidth> lowerWeights;
        lowerWeights.fill(position.part);
        RMixRows(mixed.data(), count, upper, lower, lowerWeights.data());
        return mixed.data();
    }

private:
    const RColor* Stretch(int32_t row) {
        Strip& strip = stretched[row % 2];
        if (stretchedRow[row % 2] == row) return strip.data();
        stretchedRow[row % 2] = row;
        const RColor* const from = source.At(0, row);
        // A single column has no neighbour to be mixed with.
        if (source.Width() == 1) {
            strip.fill(*from);
            return strip.data();
        }
        for (int32_t i = 0; i < count; ++i) {
            left[i] = from[pixels[i]];
            right[i] = from[pixels[i] + 1];
        }
        RMixRows(strip.data(), count, left.data(), right.data(), weights.data());
        return strip.data();
    }

    const RBitmap& source;
    int32_t count;
    std::array<int32_t, stripWidth> pixels;
    std::array<uint8_t, stripWidth> weights;
    Strip stretched[2];  // the last even and the last odd source row
    int32_t stretchedRow[2] = {-1, -1};
    Strip left, right;  // source pixels to be mixed
    Strip mixed;
};

void DrawStretched(const RPaint& paint, const RBitmap& source, const Axis& columns, const Axis& rows) {
    if (columns.IsEmpty() || rows.IsEmpty()) return;
    for (int32_t x = columns.First(); x <= columns.Last(); x += stripWidth) {
        const int32_t count = std::min(stripWidth, columns.Last() - x + 1);
        StretchedStrip strip(source, columns, x, count);
        for (int32_t y = rows.First(); y <= rows.Last(); ++y)
            paint.Row({x, y}, count, strip.GetRow(rows.At(y)));
    }
}

Range Columns(const RRect& area) {
    return {area.left, area.right};
}
Range Rows(const RRect& area) {
    return {area.top, area.bottom};
}

}  // namespace

void RDrawerToRBitmap::StretchBltKernel(const RPaint& paint, const RRect& area, const RBitmap& source,
                                        const RRect& part) {
    const RRect& clip = paint.ClipRect();
    DrawStretched(paint, source, Axis::Scaled(Columns(area), Columns(clip), Columns(part), source.Width()),
                  Axis::Scaled(Rows(area), Rows(clip), Rows(part), source.Height()));
}

void RDrawerToRBitmap::StretchBltHKernel(const RPaint& paint, const RRect& area, const RBitmap& source,
                                         const RRect& part) {
    const RRect& clip = paint.ClipRect();
    DrawStretched(paint, source, Axis::Scaled(Columns(area), Columns(clip), Columns(part), source.Width()),
                  Axis::Repeated(Rows(area), Rows(clip), Rows(part), source.Height()));
}

void RDrawerToRBitmap::StretchBltVKernel(const RPaint& paint, const RRect& area, const RBitmap& source,
                                         const RRect& part) {
    const RRect& clip = paint.ClipRect();
    DrawStretched(paint, source, Axis::Repeated(Columns(area), Columns(clip), Columns(part), source.Width()),
                  Axis::Scaled(Rows(area), Rows(clip), Rows(part), source.Height()));
}

void RDrawerToRBitmap::BitBltKernel(const RPaint& paint, const RRect& area, const RBitmap& source,
                                    RPoint origin) {
    const VisiblePart visible(area, paint.ClipRect(), source.Size(), origin);
    if (visible.area.IsEmpty()) return;
    for (int32_t row = 0; row < visible.area.Height(); ++row)
        paint.Row(visible.area.Corner() + RPoint{0, row}, visible.area.Width(),
                  source.At(visible.first.x, visible.first.y + row));
}

void RDrawerToRBitmap::BitBlt(const RRect& area, const RBitmap& source, RPoint origin, uint8_t opacity,
                              RColorOp op) {
    if (op != RColorOp::Copy) return BitBltKernel(Paint(opacity, op), area, source, origin);
    const VisiblePart visible(area, target->ClipRect(), source.Size(), origin);
    if (!visible.area.IsEmpty()) target->CopyRect(visible.area, source, visible.first);
}

void RDrawerToRBitmap::AlphaMaskKernel(const RPaint& paint, const RRect& area, const RAlphaMask& mask,
                                       RPoint origin) {
    const VisiblePart visible(area, paint.ClipRect(), mask.Size(), origin);
    if (visible.area.IsEmpty()) return;
    paint.Mask(visible.area, mask.At(visible.first.x, visible.first.y), mask.Width(), mask.skipsUncovered);
}

void RDrawerToRBitmap::PatBltKernel(const RPaint& paint, const RRect& area, const RBitmap& pattern,
                                    const RRect& requestedTile) {
    const RRect tile = requestedTile.Intersection(pattern.Bounds());
    const RRect visible = area.Intersection(paint.ClipRect());
    if (tile.IsEmpty() || visible.IsEmpty()) return;
    const auto firstColumn = static_cast<int32_t>((int64_t{visible.left} - area.left) % tile.Width());
    // Drawing short runs is slow, so the rows of a narrow tile are repeated in a buffer first.
    const int32_t needed = std::min(stripWidth, firstColumn + visible.Width());
    const int32_t length = std::max(needed / tile.Width(), 1) * tile.Width();
    Strip repeated;
    for (int32_t y = visible.top; y <= visible.bottom; ++y) {
        const RColor* row = pattern.At(tile.left, tile.top + (int64_t{y} - area.top) % tile.Height());
        if (length > tile.Width()) {
            std::copy_n(row, tile.Width(), repeated.begin());
            for (int32_t done = tile.Width(); done < length; done *= 2)
                std::copy_n(repeated.begin(), std::min(done, length - done), repeated.begin() + done);
            row = repeated.data();
        }
        for (int32_t x = visible.left - firstColumn; x <= visible.right; x += length)
            paint.Row({x, y}, std::min(length, visible.right - x + 1), row);
    }
}
