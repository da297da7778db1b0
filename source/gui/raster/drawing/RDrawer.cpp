#include "gui/raster/drawing/RDrawer.h"

#include <algorithm>

#include "foundation/RException.h"
#include "gui/raster/fonts/RFont.h"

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
RColor RDrawer::GetColor(RStdColor color) const {
    return Inner().GetColor(color);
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

// The length is the distance from the first pixel to the last one, one less than the number of pixels.
struct Span {
    int32_t begin;
    int32_t length;
};

Span Align(Span available, int32_t length, bool fills, bool atBegin, bool atEnd) {
    if (fills) return available;
    if (atBegin) return {available.begin, length};
    if (atEnd) return {available.begin + available.length - length, length};
    return {available.begin + (available.length - length) / 2, length};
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

void RDrawer::AlphaMask(const RRect& area, const RAlphaMask& mask, RPoint origin, RColor color, RColorOp op) {
    Inner().AlphaMask(area.Moved(offset), mask, origin, color, op);
}

void RDrawer::AlignedTextOut(RFont& font, const RRect& area, const RString& text, uint8_t flags, RColor color,
                             RColorOp op) {
    Inner().AlignedTextOut(font, area.Moved(offset), text, flags, color, op);
}

// --- Shapes ----------------------------------------------------------------------------------------------

void RDrawer::MoveTo(RPoint point) {
    Inner().MoveTo(point + offset);
}
void RDrawer::LineTo(RPoint point, RColor color, RColorOp op) {
    Inner().LineTo(point + offset, color, op);
}
void RDrawer::MoveToF(RPointF point) {
    Inner().MoveToF({point.x + offset.x, point.y + offset.y});
}
void RDrawer::LineToF(RPointF point, RColor color, RColorOp op) {
    Inner().LineToF({point.x + offset.x, point.y + offset.y}, color, op);
}

RPointList RDrawer::Move(const RPointList& points) const {
    RPointList moved = points;
    for (RPoint& point : moved)
        point = point + offset;
    return moved;
}
void RDrawer::PolyLine(const RPointList& points, RColor color, RColorOp op) {
    Inner().PolyLine(Move(points), color, op);
}
void RDrawer::TreeLine(RPoint from, RPoint to, RColor even, RColor odd) {
    Inner().TreeLine(from + offset, to + offset, even, odd);
}
void RDrawer::FillPolygon(const RPointList& points, RColor color, RColorOp op) {
    Inner().FillPolygon(Move(points), color, op);
}

void RDrawer::Rectangle(const RRect& area, RColor color, RColorOp op) {
    Inner().Rectangle(area.Moved(offset), color, op);
}
void RDrawer::FillRectangle(const RRect& area, RColor color, RColorOp op) {
    Inner().FillRectangle(area.Moved(offset), color, op);
}
void RDrawer::FillRectangleGradient(const RRect& area, RColor first, RColor second,
                                    RGradientDirection direction, RColorOp op) {
    Inner().FillRectangleGradient(area.Moved(offset), first, second, direction, op);
}
void RDrawer::FillTwoTone(const RRect& area, RColor color, int32_t difference, RColorOp op) {
    const int32_t brightness = color.Brightest();
    const int32_t other =
        std::clamp(brightness >= 128 ? brightness - difference : brightness + difference, 0, 255);
    const auto scale = [&](uint8_t channel) {
        return static_cast<uint8_t>(brightness ? channel * other / brightness : other);
    };
    const RColor middle = {scale(color.blue), scale(color.green), scale(color.red), color.alpha};
    RRect upper = area;
    RRect lower = area;
    upper.bottom = (area.top + area.bottom) / 2;
    lower.top = upper.bottom + 1;
    FillRectangleGradient(upper, color, middle, RGradientDirection::TopToBottom, op);
    FillRectangleGradient(lower, middle, color, RGradientDirection::TopToBottom, op);
}

void RDrawer::RoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op) {
    Inner().RoundRectangle(area.Moved(offset), radius, color, op);
}
void RDrawer::FillRoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op) {
    Inner().FillRoundRectangle(area.Moved(offset), radius, color, op);
}
void RDrawer::Circle(RPoint center, int32_t radius, RColor color, RColorOp op) {
    Inner().Circle(center + offset, radius, color, op);
}
void RDrawer::FillCircle(RPoint center, int32_t radius, RColor color, RColorOp op) {
    Inner().FillCircle(center + offset, radius, color, op);
}

RColor RDrawer::GetPixel(RPoint point) const {
    return Inner().GetPixel(point + offset);
}
void RDrawer::SetPixel(RPoint point, RColor color) {
    Inner().SetPixel(point + offset, color);
}
