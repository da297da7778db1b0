#pragma once

#include "gui/RGeometry.h"

// Positions of items in rows of equal height. Items go from left to right, and then to the next row. Lists,
// trees and menus use it.
struct RRowGrid {
    RRect area;
    int32_t columns = 1;
    int32_t columnWidth = 1;
    int32_t rowHeight = 1;

    // Returns the cell of the item that is this many items after the first one in the area.
    RRect GetCell(int32_t index) const noexcept {
        return RRect::FromCorner(
            {area.left + index % columns * columnWidth, area.top + index / columns * rowHeight},
            {columnWidth, rowHeight});
    }
};
