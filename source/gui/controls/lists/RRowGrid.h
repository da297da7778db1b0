#pragma once

#include "gui/RGeometry.h"

// Where rows of one height stand in an area: each goes across all columns. Lists, trees and menus have theirs
// from here.
struct RRowGrid {
    RRect area;
    int32_t columns = 1;
    int32_t columnWidth = 1;
    int32_t rowHeight = 1;

    // Of the item that is so many behind the first one in the area.
    RRect GetCell(int32_t place) const noexcept {
        return RRect::FromCorner(
            {area.left + place % columns * columnWidth, area.top + place / columns * rowHeight},
            {columnWidth, rowHeight});
    }
};
