#pragma once

#include "gui/raster/RBitmap.h"
#include "gui/raster/RColorOp.h"

class RDrawer;

// How a bitmap fills an area.
enum class RBitmapFill : uint8_t { Stretch, HPattern, VPattern, Pattern };
template <>
inline constexpr REnumTable<RBitmapFill::Pattern> REnumNames<RBitmapFill>{
    {"Stretch", "HPattern", "VPattern", "Pattern"}, 0, "RBitmapFill"};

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
