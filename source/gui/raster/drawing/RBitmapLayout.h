#pragma once

#include "gui/raster/RBitmap.h"
#include "gui/raster/RColorOp.h"

class RDrawer;

// How a bitmap fills an area: stretched in both directions, repeated in one direction (horizontally or
// vertically) and stretched in the other, or repeated in both.
enum class RBitmapFill : uint8_t { Stretch, HPattern, VPattern, Pattern };
template <>
inline constexpr REnumTable<RBitmapFill::Pattern> REnumNames<RBitmapFill>{
    {"Stretch", "HPattern", "VPattern", "Pattern"}, 0, "RBitmapFill"};

// Describes how a frame, button or panel of any size is drawn from one picture: the corners keep their size,
// and the parts between them are stretched or repeated. If the corners have no size, only the centre remains.
struct RBitmapLayout {
    RSize corners;
    RBitmapFill center = RBitmapFill::Stretch;
    RBitmapFill topAndBottom = RBitmapFill::Stretch;
    RBitmapFill leftAndRight = RBitmapFill::Stretch;
};

void RProcessBitmapLayout(RDrawer& drawer, const RRect& area, const RBitmap& bitmap, const RRect& part,
                          const RBitmapLayout& layout, uint8_t opacity, RColorOp op);
