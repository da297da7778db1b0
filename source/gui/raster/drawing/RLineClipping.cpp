#include "gui/raster/drawing/RLineClipping.h"

#include <cmath>
#include <type_traits>
#include <utility>

namespace {

// The sides of the rectangle beyond which a point lies.
enum Outside { Left = 1, Right = 2, Above = 4, Below = 8 };

template <class Point>
int GetSides(const RRect& clip, const Point& point) {
    return (point.x < clip.left ? Left : 0) | (point.x > clip.right ? Right : 0) |
           (point.y < clip.top ? Above : 0) | (point.y > clip.bottom ? Below : 0);
}

// Clips at the left and right side first, then at the top and bottom. An end only moves to a side if the
// other end isn't beyond it, too, so nothing is divided by 0. `Wide` can hold the product of two distances.
template <class Wide, class Point>
bool ClipLine(const RRect& clip, Point& from, Point& to) {
    // Adds the share of `gain` that belongs to `distance`, if the line gains `gain` over its whole length.
    const auto moveAlong = [](auto& coordinate, Wide gain, Wide distance, Wide length) {
        coordinate = static_cast<std::remove_reference_t<decltype(coordinate)>>(Wide(coordinate) +
                                                                                gain * distance / length);
    };

    if (from.x > to.x) std::swap(from, to);
    if (GetSides(clip, from) & GetSides(clip, to)) return false;
    const int sides = GetSides(clip, from) | GetSides(clip, to);
    const auto width = [&] { return Wide(to.x) - Wide(from.x); };
    const auto height = [&] { return Wide(to.y) - Wide(from.y); };
    if (sides & Left) {
        moveAlong(from.y, height(), Wide(clip.left) - Wide(from.x), width());
        from.x = clip.left;
    }
    if (sides & Right) {
        moveAlong(to.y, height(), Wide(clip.right) - Wide(to.x), width());
        to.x = clip.right;
    }

    if (GetSides(clip, from) & GetSides(clip, to)) return false;
    const int remainingSides = GetSides(clip, from) | GetSides(clip, to);
    if (remainingSides & Above) {
        Point& above = from.y < clip.top ? from : to;
        moveAlong(above.x, width(), Wide(clip.top) - Wide(above.y), height());
        above.y = clip.top;
    }
    if (remainingSides & Below) {
        Point& below = from.y > clip.bottom ? from : to;
        moveAlong(below.x, width(), Wide(clip.bottom) - Wide(below.y), height());
        below.y = clip.bottom;
    }
    return true;
}

}  // namespace

bool RClipLineToRect(const RRect& clip, RPoint& from, RPoint& to) noexcept {
    return !clip.IsEmpty() && ClipLine<__int128>(clip, from, to);
}

bool RClipLineToRectF(const RRect& clip, RPointF& from, RPointF& to) noexcept {
    if (clip.right <= clip.left || clip.bottom <= clip.top || !ClipLine<double>(clip, from, to)) return false;
    // Extremely distant ends can also result in infinite values or NaN.
    return std::isfinite(from.x) && std::isfinite(from.y) && std::isfinite(to.x) && std::isfinite(to.y);
}
