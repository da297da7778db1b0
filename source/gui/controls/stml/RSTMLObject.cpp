#include "gui/controls/stml/RSTMLObject.h"

#include <algorithm>

#include "gui/raster/RBitmap.h"
#include "gui/raster/RColorFunctions.h"

int32_t RSTMLObject::Layout(const RSTMLContext& context, RSize) const {
    const int32_t natural = GetNaturalSize(context).height;
    return height.IsFixed() ? std::max(natural, height.GetFixed(context.drawer, RAxis::Vertical)) : natural;
}

void RSTMLObject::Draw(const RSTMLContext& context, const RRect& area, bool isInverted) const {
    const RSize natural = GetNaturalSize(context);
    RRect box = area;
    const auto align = [&](RAxis axis, const RSTMLLength& length, int32_t alignment) {
        const int32_t available = RAlong(axis, area.Size());
        int32_t extent = 0;
        if (length.IsFixed()) extent = std::min(available, length.GetFixed(context.drawer, axis));
        if (length.unit == RSTMLLength::Percent)
            extent = static_cast<int32_t>(int64_t{length.value} * available / 100);
        extent = std::clamp(extent, std::min(RAlong(axis, natural), available), std::max(available, 0));
        if (alignment == 1) RBegin(axis, box) += std::max(available - 1 - extent, 0) / 2;
        if (alignment == 2) RBegin(axis, box) += available - extent;
        REnd(axis, box) = RBegin(axis, box) + extent - 1;
    };
    if (area.IsEmpty()) return;
    align(RAxis::Horizontal, width, static_cast<int32_t>(horizontalAlignment));
    align(RAxis::Vertical, height, static_cast<int32_t>(verticalAlignment));
    Paint(context, box, isInverted);
}

void RSTMLLine::Paint(const RSTMLContext& context, const RRect& area, bool isInverted) const {
    const RColor plain = RMultiplyAlpha(context.drawer.GetColor(color), alpha);
    const int32_t top = (area.top + area.bottom - thickness) / 2;
    context.drawer.FillRectangle(
        {area.left + horizontalSpace, top, area.right - horizontalSpace, top + thickness - 1},
        isInverted ? RInvertChannels(plain) : plain, RColorOp::Alphablend);
}

static RRect PaintBorder(RDrawer& drawer, const RRect& area, RColor color) {
    if (color.alpha == 0) return area;
    drawer.Rectangle(area, color, RColorOp::Alphablend);
    return area.Shrunk({1, 1});
}

void RSTMLRectangle::Paint(const RSTMLContext& context, const RRect& area, bool) const {
    context.drawer.FillRectangle(PaintBorder(context.drawer, area, border), fill, RColorOp::Alphablend);
}

// Returns the column of a value. Values outside the range are at its ends.
int32_t RSTMLIndicator::GetX(double number, const RRect& area) const noexcept {
    if (minimum == maximum) return area.left;
    const double fraction = (number - minimum) / (maximum - minimum);
    return area.left +
           static_cast<int32_t>((fraction > 0 ? std::min(fraction, 1.0) : 0) * (area.right - area.left));
}

void RSTMLIndicator::Paint(const RSTMLContext& context, const RRect& area, bool) const {
    const int32_t middleX = GetX(middle, area);
    const auto [first, last] = std::minmax({GetX(value, area), middleX});
    if (fill.alpha != 0) context.drawer.FillTwoTone({first, area.top + 1, last, area.bottom - 1}, fill);
    if (border.alpha == 0) return;
    const RRect inside = PaintBorder(context.drawer, area.Shrunk({1, 1}), border);
    context.drawer.FillRectangle({middleX - 1, inside.top, middleX + 1, inside.bottom}, border,
                                 RColorOp::Alphablend);
}

const RBitmap* RSTMLImage::Find(const RSTMLContext& context) const {
    if (const RBitmap* const bitmap = RFindBitmap(image, context.drawer)) return bitmap;
    const auto added = context.images.find(key);
    return added == context.images.end() ? nullptr : RFindBitmap(added->second, context.drawer);
}

RSize RSTMLImage::GetNaturalSize(const RSTMLContext& context) const {
    const RBitmap* const bitmap = Find(context);
    return bitmap ? bitmap->Size() : RSize();
}

void RSTMLImage::Paint(const RSTMLContext& context, const RRect& area, bool) const {
    if (const RBitmap* const bitmap = Find(context))
        context.drawer.StretchBlt(area, *bitmap, bitmap->Bounds(), context.drawer.GetStateAlpha(),
                                  RColorOp::Alphablend);
}
