#pragma once

#include "gui/RToolkitEnums.h"
#include "gui/raster/RBitmap.h"

class RDrawer;

// How a frame, a button or a panel is drawn from one picture in any size: the corners stay as they are, and
// what lies between them is stretched or repeated. Corners without a size leave only the centre.
struct RBitmapLayout {
    RSize corners;
    RBitmapFill center = RBitmapFill::Stretch;
    RBitmapFill topAndBottom = RBitmapFill::Stretch;
    RBitmapFill leftAndRight = RBitmapFill::Stretch;
};

void RProcessBitmapLayout(RDrawer& drawer, const RRect& area, const RBitmap& bitmap, const RRect& part,
                          const RBitmapLayout& layout, uint8_t opacity, RColorOp op);
