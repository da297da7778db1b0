#pragma once

#include <optional>

#include "foundation/RObject.h"
#include "gui/RGeometry.h"
#include "gui/RToolkitEnums.h"
#include "gui/raster/RColor.h"
#include "gui/raster/RColorOp.h"

class RAlphaMask;
class RBitmap;
class RFont;
class RString;

// The direction from the first colour to the second one.
enum class RGradientDirection : int32_t { LeftToRight = 1, TopToBottom };

// The state in which a control is painted.
struct RPaintState {
    enum : uint8_t { Enabled = 1, Focused = 2, Highlighted = 4, Pressed = 8 };
};

// The alignment of a picture in its rectangle. It is centred unless a flag says otherwise.
struct RPictureFlags {
    enum : uint8_t { Left = 1, Right = 2, FillWidth = 4, Top = 8, Bottom = 16, FillHeight = 32 };
};

// The interface through which controls, styles and graphs draw. The last parameter of most drawing functions
// is the colour operation, which combines the new colour with the existing one; RColorOp::None draws nothing.
// All shapes include their last column and row.
//
//     drawer.FillRectangle({10, 10, 19, 29}, color, RColorOp::Alphablend);  // 10 by 20 pixels
//     drawer.AlignedTextOut(drawer.GetFont(), area, name, RTextFlags::Center,
//                           drawer.GetColor(RStdColor::Text), RColorOp::Alphablend);
//
// An RDrawer itself is a view into another drawer, which must outlive it: everything is drawn there, moved by
// an offset. Subclasses do their own drawing.
class RDrawer : public RObject {
public:
    // Without a size, the view extends to the right and bottom edge of the inner drawer.
    explicit RDrawer(RDrawer& innerDrawer, RPoint innerOffset = {}, RSize fixedSize = {}) noexcept
        : inner(&innerDrawer), offset(innerOffset), size(fixedSize) {}

    virtual int32_t GetWidth() const;
    virtual int32_t GetHeight() const;
    virtual RRect GetClipRect() const;
    virtual void SetClipRect(const RRect& area);

    // Pictures, fonts, colours and sizes that the style provides for the control being painted, in its
    // current state. Only for drawers that belong to a control, and views into them; others throw.
    virtual const RBitmap& GetIcon(RStdIcon icon) const;
    virtual const RBitmap& GetBitmap(RStdBitmap bitmap) const;
    virtual RFont& GetFont(std::optional<RStdFont> font = {}) const;  // the control's own font by default
    virtual RColor GetColor(RStdColor color) const;
    virtual int32_t GetStdSpace(RStdSpace space) const;
    virtual uint8_t GetStateAlpha() const;  // the opacity of pictures, enabled or disabled
    virtual int32_t ScaleX(int32_t length) const;
    virtual int32_t ScaleY(int32_t length) const;
    virtual uint8_t GetState() const;  // the flags of RPaintState
    virtual void SetState(uint8_t state);

    // Pictures. Parts of the area that lie outside the source are not drawn. BitBlt ignores the opacity with
    // RColorOp::Copy, which copies the pixels unchanged.
    virtual void BitBlt(const RRect& area, const RBitmap& source, RPoint origin, uint8_t opacity,
                        RColorOp op);
    // Fills the area with copies of a tile, the first one in the top left corner.
    virtual void PatBlt(const RRect& area, const RBitmap& pattern, const RRect& tile, uint8_t opacity,
                        RColorOp op);
    // Stretches a part of the source over the area. StretchBltH stretches it only horizontally and
    // StretchBltV only vertically; in the other direction they repeat it.
    virtual void StretchBlt(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                            RColorOp op);
    virtual void StretchBltH(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                             RColorOp op);
    virtual void StretchBltV(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                             RColorOp op);
    // Aligns a picture by the flags (RPictureFlags). It keeps its proportions unless it fills a side, and
    // shrinks if the area is too small.
    void AlignedBitBlt(const RRect& area, const RBitmap& source, const RRect& part, uint8_t flags,
                       uint8_t opacity, RColorOp op);
    // Draws a colour through a mask, whose pixel at `origin` goes to the top left corner of the area.
    virtual void AlphaMask(const RRect& area, const RAlphaMask& mask, RPoint origin, RColor color,
                           RColorOp op);

    // Draws text aligned in a rectangle, without clipping it there. See RTextLayout and RTextFlags.
    virtual void AlignedTextOut(RFont& font, const RRect& area, const RString& text, uint8_t flags,
                                RColor color, RColorOp op);

    // Lines are drawn from the pen to the point, and move the pen there. There is one pen for whole pixels
    // and one for fractional positions (MoveToF, LineToF).
    virtual void MoveTo(RPoint point);
    virtual void LineTo(RPoint point, RColor color, RColorOp op);
    virtual void MoveToF(RPointF point);
    virtual void LineToF(RPointF point, RColor color, RColorOp op);
    virtual void PolyLine(const RPointList& points, RColor color, RColorOp op);
    // Draws a dotted line in two colours. The colour of a pixel depends only on its position, so that lines
    // join seamlessly.
    virtual void TreeLine(RPoint from, RPoint to, RColor even, RColor odd);

    virtual void Rectangle(const RRect& area, RColor color, RColorOp op);
    virtual void FillRectangle(const RRect& area, RColor color, RColorOp op);
    virtual void FillRectangleGradient(const RRect& area, RColor first, RColor second,
                                       RGradientDirection direction, RColorOp op);
    // Fills with a vertical gradient, whose middle is lighter than a dark colour and darker than a light one.
    void FillTwoTone(const RRect& area, RColor color, int32_t difference = 16,
                     RColorOp op = RColorOp::Alphablend);
    virtual void RoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op);
    virtual void FillRoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op);
    virtual void Circle(RPoint center, int32_t radius, RColor color, RColorOp op);
    virtual void FillCircle(RPoint center, int32_t radius, RColor color, RColorOp op);
    virtual void FillPolygon(const RPointList& points, RColor color, RColorOp op);

    // Returns opaque black outside the clip rectangle.
    virtual RColor GetPixel(RPoint point) const;
    virtual void SetPixel(RPoint point, RColor color);

protected:
    // For subclasses, which do their own drawing. They can get the style from another drawer.
    explicit RDrawer(RDrawer* styleDrawer = nullptr) noexcept : inner(styleDrawer) {}

private:
    RDrawer& Inner() const;
    RPointList Move(const RPointList& points) const;

    RDrawer* inner;
    RPoint offset;
    RSize size;
};
