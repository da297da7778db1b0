#include "gui/raster/RPaint.h"

#include <algorithm>
#include <functional>

void RPaint::Fill(int64_t left, int64_t top, int64_t right, int64_t bottom) const noexcept {
    const RRect& clip = ClipRect();
    left = std::max<int64_t>(left, clip.left);
    top = std::max<int64_t>(top, clip.top);
    right = std::min<int64_t>(right, clip.right);
    bottom = std::min<int64_t>(bottom, clip.bottom);
    if (left > right) return;
    const auto count = static_cast<int32_t>(right - left + 1);
    for (; top <= bottom; ++top)
        draw.solid(target.At(static_cast<int32_t>(left), static_cast<int32_t>(top)), count, color, 255);
}

void RPaint::Row(RPoint start, int32_t count, const RColor* source) const noexcept {
    const RRect& clip = ClipRect();
    const int32_t skipped = std::max(clip.left - start.x, 0);
    count = std::min(count, clip.right - start.x + 1) - skipped;
    if (count <= 0 || start.y < clip.top || start.y > clip.bottom) return;
    source += skipped;
    RColor* const row = target.At(start.x + skipped, start.y);
    // If the source overlaps the target from the left, pixels drawn here are the source of later ones.
    const bool isAhead = std::less<>()(source, row) && std::less<>()(row, source + count);
    const int32_t step = isAhead ? static_cast<int32_t>(row - source) : count;
    for (int32_t i = 0; i < count; i += step)
        draw.row(row + i, std::min(step, count - i), source + i, color.alpha);
}
