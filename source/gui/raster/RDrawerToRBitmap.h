#pragma once

#include "gui/raster/RBitmap.h"
#include "gui/raster/RPaint.h"

class RAlphaMask;
class RFont;
class RString;

// From the first colour to the second one.
enum class RGradientDirection : int32_t { LeftToRight = 1, TopToBottom };

// Draws into a bitmap, inside its clip rectangle. Every operation ends with what is to happen to the colours
// that are there; RColorOp::None draws nothing. All shapes include their last column and row.
//
//     RDrawerToRBitmap drawer(bitmap);
//     drawer.FillRectangle({10, 10, 19, 29}, colour, RColorOp::Alphablend);  // 10 by 20 pixels
//
// Several drawers may share a bitmap, one after another: the clip rectangle and the pens are the bitmap's.
class RDrawerToRBitmap {
public:
    explicit RDrawerToRBitmap(RBitmap& bitmap) noexcept : target(&bitmap) {}

    // A window's own picture shows no transparency: a colour that is nearly opaque is drawn opaque there.
    void SetOpaqueShapes(bool isOpaque) noexcept { drawsOpaqueShapes = isOpaque; }

    int32_t GetWidth() const noexcept { return target->Width(); }
    int32_t GetHeight() const noexcept { return target->Height(); }
    RRect GetClipRect() const noexcept { return target->ClipRect(); }
    // The part of it that lies in the bitmap. It takes the place of the old one.
    void SetClipRect(const RRect& area) noexcept { target->SetClipRect(area); }

    // Pictures. Nothing is drawn for what lies outside the source. BitBlt has no use for the opacity when
    // RColorOp::Copy takes the pixels as they are.
    void BitBlt(const RRect& area, const RBitmap& source, RPoint origin, uint8_t opacity, RColorOp op);
    // Copies of a tile side by side, the first one in the area's corner.
    void PatBlt(const RRect& area, const RBitmap& pattern, const RRect& tile, uint8_t opacity, RColorOp op);
    // The source's edges come to lie on the area's edges. The other two stretch the columns or the rows only,
    // and repeat the rest.
    void StretchBlt(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                    RColorOp op);
    void StretchBltH(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                     RColorOp op);
    void StretchBltV(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                     RColorOp op);
    // A colour through a mask, whose pixel `origin` lies in the area's corner.
    void AlphaMask(const RRect& area, const RAlphaMask& mask, RPoint origin, RColor colour, RColorOp op);

    // Text in its rectangle, which places it and does not cut it: see RTextLayout, and RTextFlags.
    void AlignedTextOut(RFont& font, const RRect& area, const RString& text, uint8_t flags, RColor colour,
                        RColorOp op);
    // A shadow in the opposite colour, one pixel right of and below the text. 0, as in a new drawer, is none.
    void SetTextShadowAlpha(uint8_t alpha) noexcept { textShadowAlpha = alpha; }

    // Lines go from the pen to the point, and take the pen along. There is one pen for whole pixels and one
    // for places between them.
    void MoveTo(RPoint point) noexcept { target->pen = point; }
    void LineTo(RPoint point, RColor colour, RColorOp op);
    void MoveToF(RPointF point) noexcept { target->penF = point; }
    void LineToF(RPointF point, RColor colour, RColorOp op);
    void PolyLine(const RPointList& points, RColor colour, RColorOp op);

    void Rectangle(const RRect& area, RColor colour, RColorOp op);
    void FillRectangle(const RRect& area, RColor colour, RColorOp op);
    void FillRectangleGradient(const RRect& area, RColor first, RColor second, RGradientDirection direction,
                               RColorOp op);
    void RoundRectangle(const RRect& area, int32_t radius, RColor colour, RColorOp op);
    void FillRoundRectangle(const RRect& area, int32_t radius, RColor colour, RColorOp op);
    void Circle(RPoint centre, int32_t radius, RColor colour, RColorOp op);
    void FillCircle(RPoint centre, int32_t radius, RColor colour, RColorOp op);
    void FillPolygon(const RPointList& points, RColor colour, RColorOp op);

    // Opaque black outside the clip rectangle.
    RColor GetPixel(RPoint point) const noexcept;
    void SetPixel(RPoint point, RColor colour) noexcept;

    // The shapes themselves, for code that has a bitmap and no drawer:
    //
    //     RDrawerToRBitmap::FillCircleKernel({bitmap, colour, RColorOp::Overlay}, centre, 2);
    static void BitBltKernel(const RPaint& paint, const RRect& area, const RBitmap& source, RPoint origin);
    static void PatBltKernel(const RPaint& paint, const RRect& area, const RBitmap& pattern,
                             const RRect& tile);
    static void StretchBltKernel(const RPaint& paint, const RRect& area, const RBitmap& source,
                                 const RRect& part);
    static void StretchBltHKernel(const RPaint& paint, const RRect& area, const RBitmap& source,
                                  const RRect& part);
    static void StretchBltVKernel(const RPaint& paint, const RRect& area, const RBitmap& source,
                                  const RRect& part);
    static void AlphaMaskKernel(const RPaint& paint, const RRect& area, const RAlphaMask& mask,
                                RPoint origin);
    static void LineKernel(const RPaint& paint, RPoint from, RPoint to);
    static void AntialiasedLineKernel(const RPaint& paint, RPointF from, RPointF to);
    static void RectangleKernel(const RPaint& paint, const RRect& area);
    static void RoundRectangleKernel(const RPaint& paint, const RRect& area, int32_t radius);
    static void FillRoundRectangleKernel(const RPaint& paint, const RRect& area, int32_t radius);
    static void CircleKernel(const RPaint& paint, RPoint centre, int32_t radius);
    static void FillCircleKernel(const RPaint& paint, RPoint centre, int32_t radius);
    static void FillPolygonKernel(const RPaint& paint, const RPointList& points);
    // The lines of a tree: dotted in two colours, which lie in the same pixels whatever the line.
    static void TreeLineKernel(RBitmap& bitmap, RPoint from, RPoint to, RColor even, RColor odd);

private:
    RPaint Paint(RColor colour, RColorOp op) const noexcept { return {*target, colour, op}; }
    // For a picture.
    RPaint Paint(uint8_t opacity, RColorOp op) const noexcept { return Paint({0, 0, 0, opacity}, op); }
    RPaint PaintShape(RColor colour, RColorOp op) const noexcept;

    RBitmap* target;
    bool drawsOpaqueShapes = false;
    uint8_t textShadowAlpha = 0;
};
