#pragma once

#include "gui/raster/RBitmap.h"
#include "gui/raster/RPaint.h"
#include "gui/raster/drawing/RDrawer.h"

// Draws into a bitmap, inside its clip rectangle.
//
//     RDrawerToRBitmap drawer(bitmap);
//     drawer.FillRectangle({10, 10, 19, 29}, color, RColorOp::Alphablend);  // 10 by 20 pixels
//
// Several drawers may use the same bitmap one after another. They share its clip rectangle and its pens.
class RDrawerToRBitmap : public RDrawer {
public:
    // `styleDrawer` is optional. It provides fonts, colours and whatever else comes from the style.
    explicit RDrawerToRBitmap(RBitmap& bitmap, RDrawer* styleDrawer = nullptr) noexcept
        : RDrawer(styleDrawer), target(&bitmap) {}

    int32_t GetWidth() const noexcept override { return target->Width(); }
    int32_t GetHeight() const noexcept override { return target->Height(); }
    RRect GetClipRect() const noexcept override { return target->ClipRect(); }
    // Replaces the clip rectangle with the part of the area that lies in the bitmap.
    void SetClipRect(const RRect& area) noexcept override { target->SetClipRect(area); }

    void BitBlt(const RRect& area, const RBitmap& source, RPoint origin, uint8_t opacity,
                RColorOp op) override;
    void PatBlt(const RRect& area, const RBitmap& pattern, const RRect& tile, uint8_t opacity,
                RColorOp op) override;
    void StretchBlt(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                    RColorOp op) override;
    void StretchBltH(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                     RColorOp op) override;
    void StretchBltV(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                     RColorOp op) override;
    void AlphaMask(const RRect& area, const RAlphaMask& mask, RPoint origin, RColor color,
                   RColorOp op) override;

    void AlignedTextOut(RFont& font, const RRect& area, const RString& text, uint8_t flags, RColor color,
                        RColorOp op) override;
    // Sets the opacity of the text's shadow, which has the inverted colour and lies one pixel to the right
    // and below. The default is 0: no shadow.
    void SetTextShadowAlpha(uint8_t alpha) noexcept { textShadowAlpha = alpha; }

    void MoveTo(RPoint point) noexcept override { target->pen = point; }
    void LineTo(RPoint point, RColor color, RColorOp op) override;
    void MoveToF(RPointF point) noexcept override { target->penF = point; }
    void LineToF(RPointF point, RColor color, RColorOp op) override;
    void PolyLine(const RPointList& points, RColor color, RColorOp op) override;
    void TreeLine(RPoint from, RPoint to, RColor even, RColor odd) override {
        TreeLineKernel(*target, from, to, even, odd);
    }

    // With Alphablend, Rectangle draws a nearly opaque colour (alpha 240 or more) fully opaque.
    void Rectangle(const RRect& area, RColor color, RColorOp op) override;
    void FillRectangle(const RRect& area, RColor color, RColorOp op) override;
    void FillRectangleGradient(const RRect& area, RColor first, RColor second, RGradientDirection direction,
                               RColorOp op) override;
    void RoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op) override;
    void FillRoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op) override;
    void Circle(RPoint center, int32_t radius, RColor color, RColorOp op) override;
    void FillCircle(RPoint center, int32_t radius, RColor color, RColorOp op) override;
    void FillPolygon(const RPointList& points, RColor color, RColorOp op) override;

    RColor GetPixel(RPoint point) const noexcept override;
    void SetPixel(RPoint point, RColor color) noexcept override;

    // The same operations for code that has a bitmap but no drawer:
    //
    //     RDrawerToRBitmap::FillCircleKernel({bitmap, color, RColorOp::Overlay}, center, 2);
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
    static void CircleKernel(const RPaint& paint, RPoint center, int32_t radius);
    static void FillCircleKernel(const RPaint& paint, RPoint center, int32_t radius);
    static void FillPolygonKernel(const RPaint& paint, const RPointList& points);
    static void TreeLineKernel(RBitmap& bitmap, RPoint from, RPoint to, RColor even, RColor odd);

private:
    RPaint Paint(RColor color, RColorOp op) const noexcept { return {*target, color, op}; }
    // For pictures, which only need an opacity.
    RPaint Paint(uint8_t opacity, RColorOp op) const noexcept { return Paint({0, 0, 0, opacity}, op); }

    RBitmap* target;
    uint8_t textShadowAlpha = 0;
};
