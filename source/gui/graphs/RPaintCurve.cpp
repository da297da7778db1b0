#include "gui/graphs/RPaintCurve.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "gui/controls/RStyle.h"
#include "gui/raster/RBitmap.h"
#include "gui/raster/RSpanFunctions.h"
#include "gui/raster/drawing/RDrawerClipSaver.h"
#include "values/RRounding.h"

namespace {

// A straight part of a line.
class Segment {
public:
    Segment(RPointF from, RPointF to) : start(from), direction{to.x - from.x, to.y - from.y} {
        const double square = direction.x * direction.x + direction.y * direction.y;
        if (square > 0) perLength = {direction.x / square, direction.y / square};
    }
    double GetDistance(double x, double y) const {
        const double part = (x - start.x) * perLength.x + (y - start.y) * perLength.y;
        const double nearest = std::max(0.0, std::min(part, 1.0));
        const double right = x - start.x - nearest * direction.x, down = y - start.y - nearest * direction.y;
        return std::sqrt(right * right + down * down);
    }

private:
    RPointF start;
    RPointF direction;
    RPointF perLength{};
};

// Returns the area of all pixels within `reach` of the points, as far as they lie in the clip rectangle.
RRect FindArea(std::span<const RPointF> points, double reach, const RRect& clip) {
    const auto [left, right] = std::minmax_element(
        points.begin(), points.end(), [](const RPointF& a, const RPointF& b) { return a.x < b.x; });
    const auto [top, bottom] = std::minmax_element(
        points.begin(), points.end(), [](const RPointF& a, const RPointF& b) { return a.y < b.y; });
    const auto limit = [](double position) { return RNarrow<int32_t>(position); };
    return RRect{limit(std::ceil(left->x - reach)), limit(std::ceil(top->y - reach)),
                 limit(std::floor(right->x + reach)), limit(std::floor(bottom->y + reach))}
        .Intersection(clip);
}

struct Column {
    int32_t top;
    int32_t bottom;
};

// Paints the fill row by row, in the order of the pixels in memory.
void Fill(RDrawer& drawer, int32_t left, const std::vector<Column>& columns, const RCurveColors& colors,
          RColorOp op) {
    constexpr int32_t last = 255;
    std::array<RColor, last + 1> shades;
    for (size_t shade = 0; shade < shades.size(); ++shade) {
        const auto part = static_cast<uint8_t>(shade);
        RMixRows(&shades[shade], 1, &colors.top, &colors.bottom, &part);
    }
    constexpr int32_t fraction = 20;     // bits
    std::vector<uint32_t> shadesPerRow;  // for each column, in fixed point
    const RRect clip = drawer.GetClipRect();
    int32_t first = clip.bottom + 1, end = clip.top;
    for (const auto& [top, bottom] : columns) {
        first = std::min(first, std::max(top, clip.top));
        end = std::max(end, std::min(bottom, clip.bottom) + 1);
        shadesPerRow.push_back((last << fraction) / std::max(bottom - top, 1));
    }
    RBitmap row({static_cast<int32_t>(columns.size()), 1});
    for (int32_t y = first; y < end; ++y) {
        RColor* const pixels = row.At(0, 0);
        for (size_t column = 0; column < columns.size(); ++column) {
            const auto [top, bottom] = columns[column];
            const bool isInside = top <= y && y <= bottom;
            const auto down = static_cast<uint32_t>(y - top);
            pixels[column] = isInside ? shades[down * shadesPerRow[column] >> fraction] : RColor{};
        }
        drawer.BitBlt({left, y, left + row.Width() - 1, y}, row, {}, last, op);
    }
}

void PaintPart(RDrawer& drawer, const RCurve& curve, const RCurveColors& colors, RColorOp op) {
    const RRect clip = drawer.GetClipRect();
    // Draw the line beyond the clip rectangle, or its ends would be visible there.
    const auto margin = static_cast<int32_t>(curve.lineWidth) + 1;
    const int32_t first = std::max(curve.area.left, clip.left - margin);
    const int32_t last = std::min(curve.area.right, clip.right + margin);
    std::vector<RPointF> points;
    std::vector<Column> columns;
    auto corner = std::lower_bound(curve.corners.begin(), curve.corners.end(), first);
    for (int32_t column = first; column <= last; ++column) {
        for (; corner != curve.corners.end() && *corner < column; ++corner)
            points.push_back({*corner, curve.getRow(*corner)});
        const double exact = curve.getRow(column);
        points.push_back({static_cast<double>(column), exact});
        const auto row = RNarrow<int32_t>(RRoundHalfUp(exact));
        columns.push_back({std::min(row, curve.baseline), std::max(row, curve.baseline)});
    }
    Fill(drawer, first, columns, colors, op);
    RPaintStroke(drawer, curve.lineWidth, points, colors.line, op);
}

}  // namespace

double RGetLineWidth(const RStyle& style) {
    constexpr int32_t unit = 100;  // keeps style sizes like 1.5 exact
    return std::max(1.0, static_cast<double>(style.ScaleX(unit)) / unit);
}

// The distance of a pixel to the line gives its coverage. Where parts of the line meet, the larger coverage
// counts, so that no pixel is painted twice.
void RPaintStroke(RDrawer& drawer, double width, std::span<const RPointF> points, RColor color, RColorOp op) {
    const double reach = width / 2 + 0.5;
    const RRect area = points.empty() ? RRect() : FindArea(points, reach, drawer.GetClipRect());
    if (area.IsEmpty()) return;
    RAlphaMask mask(area.Size());
    mask.skipsUncovered = true;
    for (size_t index = 1; index < points.size(); ++index) {
        const Segment segment(points[index - 1], points[index]);
        const RRect part = FindArea(points.subspan(index - 1, 2), reach, area);
        for (int32_t y = part.top; y <= part.bottom; ++y)
            for (int32_t x = part.left; x <= part.right; ++x) {
                const double covered = std::min(reach - segment.GetDistance(x, y), 1.0);
                uint8_t& pixel = *mask.At(x - area.left, y - area.top);
                if (covered * 255 > pixel) pixel = static_cast<uint8_t>(covered * 255);
            }
    }
    drawer.AlphaMask(area, mask, {}, color, op);
}

void RPaintCurve(RDrawer& drawer, const RCurve& curve, const RCurveColors& colors, RColorOp op) {
    constexpr int32_t partWidth = 64;  // a narrow part of a curve spans fewer rows than all of it
    const RRect visible = drawer.GetClipRect().Intersection(curve.area);
    if (visible.IsEmpty()) return;
    for (int32_t left = visible.left; left <= visible.right; left += partWidth) {
        const int32_t right = std::min(left + partWidth - 1, visible.right);
        const RDrawerClipSaver part(drawer, {left, visible.top, right, visible.bottom});
        PaintPart(drawer, curve, colors, op);
    }
}
