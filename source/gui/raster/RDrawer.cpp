#include "gui/raster/RDrawer.h"

#include <algorithm>

#include "foundation/RException.h"
#include "gui/raster/RFont.h"

RDrawer& RDrawer::Inner() const {
    if (!inner) throw RException("This drawer has no style.");
    return *inner;
}

int32_t RDrawer::GetWidth() const {
    return size.width != 0 ? size.width : Inner().GetWidth() - offset.x;
}
int32_t RDrawer::GetHeight() const {
    return size.height != 0 ? size.height : Inner().GetHeight() - offset.y;
}

RRect RDrawer::GetClipRect() const {
    return Inner().GetClipRect().Moved(RPoint() - offset);
}
void RDrawer::SetClipRect(const RRect& area) {
    Inner().SetClipRect(area.Moved(offset));
}

// --- The style -------------------------------------------------------------------------------------------

const RBitmap& RDrawer::GetIcon(RStdIcon icon) const {
    return Inner().GetIcon(icon);
}
const RBitmap& RDrawer::GetBitmap(RStdBitmap bitmap) const {
    return Inner().GetBitmap(bitmap);
}
RFont& RDrawer::GetFont(std::optional<RStdFont> font) const {
    return Inner().GetFont(font);
}
RColor RDrawer::GetColor(RStdColor colour) const {
    return Inner().GetColor(colour);
}
int32_t RDrawer::GetStdSpace(RStdSpace space) const {
    return Inner().GetStdSpace(space);
}
uint8_t RDrawer::GetStateAlpha() const {
    return Inner().GetStateAlpha();
}
int32_t RDrawer::ScaleX(int32_t length) const {
    return Inner().ScaleX(length);
}
int32_t RDrawer::ScaleY(int32_t length) const {
    return Inner().ScaleY(length);
}
uint8_t RDrawer::GetState() const {
    return Inner().GetState();
}
void RDrawer::SetState(uint8_t state) {
    Inner().SetState(state);
}

// --- Pictures --------------------------------------------------------------------------------------------

void RDrawer::BitBlt(const RRect& area, const RBitmap& source, RPoint origin, uint8_t opacity, RColorOp op) {
    Inner().BitBlt(area.Moved(offset), source, origin, opacity, op);
}
void RDrawer::PatBlt(const RRect& area, const RBitmap& pattern, const RRect& tile, uint8_t opacity,
                     RColorOp op) {
    Inner().PatBlt(area.Moved(offset), pattern, tile, opacity, op);
}
void RDrawer::StretchBlt(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                         RColorOp op) {
    Inner().StretchBlt(area.Moved(offset), source, part, opacity, op);
}
void RDrawer::StretchBltH(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                          RColorOp op) {
    Inner().StretchBltH(area.Moved(offset), source, part, opacity, op);
}
void RDrawer::StretchBltV(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                          RColorOp op) {
    Inner().StretchBltV(area.Moved(offset), source, part, opacity, op);
}

namespace {

// A span is the distance from the first pixel to the last one.
struct Span {
    int32_t begin;
    int32_t length;
};

Span Align(Span room, int32_t wanted, bool fills, bool atBegin, bool atEnd) {
    if (fills) return room;
    if (atBegin) return {room.begin, wanted};
    if (atEnd) return {room.begin + room.length - wanted, wanted};
    return {room.begin + (room.length - wanted) / 2, wanted};
}

}  // namespace

void RDrawer::AlignedBitBlt(const RRect& area, const RBitmap& source, const RRect& part, uint8_t flags,
                            uint8_t opacity, RColorOp op) {
    const int64_t partWidth = int64_t{part.right} - part.left;
    const int64_t partHeight = int64_t{part.bottom} - part.top;
    const int64_t areaWidth = int64_t{area.right} - area.left;
    const int64_t areaHeight = int64_t{area.bottom} - area.top;
    if (std::min({partWidth, partHeight, areaWidth, areaHeight}) <= 0) return;

    int64_t width = partWidth;
    int64_t height = partHeight;
    if (partWidth > areaWidth || partHeight > areaHeight) {
        const bool isWidthShort = areaHeight * partWidth >= areaWidth * partHeight;
        width = isWidthShort ? areaWidth : areaHeight * partWidth / partHeight;
        height = isWidthShort ? areaWidth * partHeight / partWidth : areaHeight;
    }
    const Span x =
        Align({area.left, static_cast<int32_t>(areaWidth)}, static_cast<int32_t>(width),
              flags & RPictureFlags::FillWidth, flags & RPictureFlags::Left, flags & RPictureFlags::Right);
    const Span y =
        Align({area.top, static_cast<int32_t>(areaHeight)}, static_cast<int32_t>(height),
              flags & RPictureFlags::FillHeight, flags & RPictureFlags::Top, flags & RPictureFlags::Bottom);
    const RRect target = {x.begin, y.begin, x.begin + x.length, y.begin + y.length};
    if (target.Size() == part.Size())
        BitBlt(target, source, part.Corner(), opacity, op);
    else
        StretchBlt(target, source, part, opacity, op);
}

void RDrawer::AlphaMask(const RRect& area, const RAlphaMask& mask, RPoint origin, RColor colour,
                        RColorOp op) {
    Inner().AlphaMask(area.Moved(offset), mask, origin, colour, op);
}

void RDrawer::AlignedTextOut(RFont& font, const RRect& area, const RString& text, uint8_t flags,
                             RColor colour, RColorOp op) {
    Inner().AlignedTextOut(font, area.Moved(offset), text, flags, colour, op);
}

// --- Shapes ----------------------------------------------------------------------------------------------

void RDrawer::MoveTo(RPoint point) {
    Inner().MoveTo(point + offset);
}
void RDrawer::LineTo(RPoint point, RColor colour, RColorOp op) {
    Inner().LineTo(point + offset, colour, op);
}
void RDrawer::MoveToF(RPointF point) {
    Inner().MoveToF({point.x + offset.x, point.y + offset.y});
}
void RDrawer::LineToF(RPointF point, RColor colour, RColorOp op) {
    Inner().LineToF({point.x + offset.x, point.y + offset.y}, colour, op);
}

RPointList RDrawer::Move(const RPointList& points) const {
    RPointList moved = points;
    for (RPoint& point : moved)
        point = point + offset;
    return moved;
}
void RDrawer::PolyLine(const RPointList& points, RColor colour, RColorOp op) {
    Inner().PolyLine(Move(points), colour, op);
}
void RDrawer::TreeLine(RPoint from, RPoint to, RColor even, RColor odd) {
    Inner().TreeLine(from + offset, to + offset, even, odd);
}
void RDrawer::FillPolygon(const RPointList& points, RColor colour, RColorOp op) {
    Inner().FillPolygon(Move(points), colour, op);
}

void RDrawer::Rectangle(const RRect& area, RColor colour, RColorOp op) {
    Inner().Rectangle(area.Moved(offset), colour, op);
}
void RDrawer::FillRectangle(const RRect& area, RColor colour, RColorOp op) {
    Inner().FillRectangle(area.Moved(offset), colour, op);
}
void RDrawer::FillRectangleGradient(const RRect& area, RColor first, RColor second,
                                    RGradientDirection direction, RColorOp op) {
    Inner().FillRectangleGradient(area.Moved(offset), first, second, direction, op);
}
void RDrawer::RoundRectangle(const RRect& area, int32_t radius, RColor colour, RColorOp op) {
    Inner().RoundRectangle(area.Moved(offset), radius, colour, op);
}
void RDrawer::FillRoundRectangle(const RRect& area, int32_t radius, RColor colour, RColorOp op) {
    Inner().FillRoundRectangle(area.Moved(offset), radius, colour, op);
}
void RDrawer::Circle(RPoint centre, int32_t radius, RColor colour, RColorOp op) {
    Inner().Circle(centre + offset, radius, colour, op);
}
void RDrawer::FillCircle(RPoint centre, int32_t radius, RColor colour, RColorOp op) {
    Inner().FillCircle(centre + offset, radius, colour, op);
}

RColor RDrawer::GetPixel(RPoint point) const {
    return Inner().GetPixel(point + offset);
}
void RDrawer::SetPixel(RPoint point, RColor colour) {
    Inner().SetPixel(point + offset, colour);
}
