#include "gui/raster/drawing/RBitmapLayout.h"

#include "gui/raster/drawing/RDrawer.h"

namespace {

// The picture and the area are both cut into three columns and three rows, with the same size of the corners.
enum class Strip { First, Between, Last };
constexpr Strip strips[] = {Strip::First, Strip::Between, Strip::Last};

struct Range {
    int32_t from;
    int32_t to;
};

Range Cut(Range whole, int32_t corner, Strip strip) noexcept {
    switch (strip) {
        case Strip::First:
            return {whole.from, whole.from + corner - 1};
        case Strip::Between:
            return {whole.from + corner, whole.to - corner};
        case Strip::Last:
            return {whole.to - corner + 1, whole.to};
    }
    return whole;
}

RRect Cut(const RRect& whole, RSize corner, Strip column, Strip row) noexcept {
    const Range x = Cut({whole.left, whole.right}, corner.width, column);
    const Range y = Cut({whole.top, whole.bottom}, corner.height, row);
    return {x.from, y.from, x.to, y.to};
}

}  // namespace

void RProcessBitmapLayout(RDrawer& drawer, const RRect& area, const RBitmap& bitmap, const RRect& part,
                          const RBitmapLayout& layout, uint8_t opacity, RColorOp op) {
    if (bitmap.IsEmpty()) return;
    if (area.Size() == part.Size()) return drawer.BitBlt(area, bitmap, part.Corner(), opacity, op);

    const RSize corners = {std::max(layout.corners.width, 0), std::max(layout.corners.height, 0)};
    for (const Strip column : strips) {
        for (const Strip row : strips) {
            const RRect to = Cut(area, corners, column, row);
            const RRect from = Cut(part, corners, column, row);
            if (to.IsEmpty() || from.IsEmpty()) continue;
            if (column != Strip::Between && row != Strip::Between) {
                drawer.BitBlt(to, bitmap, from.Corner(), opacity, op);
                continue;
            }
            const RBitmapFill fill = row != Strip::Between      ? layout.topAndBottom
                                     : column != Strip::Between ? layout.leftAndRight
                                                                : layout.center;
            switch (fill) {
                case RBitmapFill::Stretch:
                    drawer.StretchBlt(to, bitmap, from, opacity, op);
                    break;
                case RBitmapFill::HPattern:
                    drawer.StretchBltV(to, bitmap, from, opacity, op);
                    break;
                case RBitmapFill::VPattern:
                    drawer.StretchBltH(to, bitmap, from, opacity, op);
                    break;
                case RBitmapFill::Pattern:
                    drawer.PatBlt(to, bitmap, from, opacity, op);
                    break;
            }
        }
    }
}
