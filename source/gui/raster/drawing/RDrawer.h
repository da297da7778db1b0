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

// From the first colour to the second one.
enum class RGradientDirection : int32_t { LeftToRight = 1, TopToBottom };

// How a control is shown at the moment.
struct RPaintState {
    enum : uint8_t { Enabled = 1, Focused = 2, Highlighted = 4, Pressed = 8 };
};

// Where a picture stands in its rectangle: in the middle unless one of these says otherwise.
struct RPictureFlags {
    enum : uint8_t { Left = 1, Right = 2, FillWidth = 4, Top = 8, Bottom = 16, FillHeight = 32 };
};

// What controls, styles and graphs draw with. Every operation that draws ends with what is to happen to the
// colours that are there; RColorOp::None draws nothing. All shapes include their last column and row.
//
//     drawer.FillRectangle({10, 10, 19, 29}, color, RColorOp::Alphablend);  // 10 by 20 pixels
//     drawer.AlignedTextOut(drawer.GetFont(), area, name, RTextFlags::Center,
//                           drawer.GetColor(RStdColor::Text), RColorOp::Alphablend);
//
// An RDrawer is a view into another one, which stays as long: what it draws lands there, moved by an offset.
// Its subclasses draw for themselves.
class RDrawer : public RObject {
public:
    // Without a size it reaches to the other one's end.
    explicit RDrawer(RDrawer& innerDrawer, RPoint innerOffset = {}, RSize fixedSize = {}) noexcept
        : inner(&innerDrawer), offset(innerOffset), size(fixedSize) {}

    virtual int32_t GetWidth() const;
    virtual int32_t GetHeight() const;
    virtual RRect GetClipRect() const;
    virtual void SetClipRect(const RRect& area);

    // What the style shows for the control that is painted, in its present state. For drawers of a control
    // only, and for views into them.
    virtual const RBitmap& GetIcon(RStdIcon icon) const;
    virtual const RBitmap& GetBitmap(RStdBitmap bitmap) const;
    virtual RFont& GetFont(std::optional<RStdFont> font = {}) const;  // of the control, unless it is named
    virtual RColor GetColor(RStdColor color) const;
    virtual int32_t GetStdSpace(RStdSpace space) const;
    virtual uint8_t GetStateAlpha() const;  // for pictures
    virtual int32_t ScaleX(int32_t length) const;
    virtual int32_t ScaleY(int32_t length) const;
    virtual uint8_t GetState() const;  // as RPaintState has it
    virtual void SetState(uint8_t state);

    // Pictures. Nothing is drawn for what lies outside the source. BitBlt has no use for the opacity when
    // RColorOp::Copy takes the pixels as they are.
    virtual void BitBlt(const RRect& area, const RBitmap& source, RPoint origin, uint8_t opacity,
                        RColorOp op);
    // Copies of a tile side by side, the first one in the area's corner.
    virtual void PatBlt(const RRect& area, const RBitmap& pattern, const RRect& tile, uint8_t opacity,
                        RColorOp op);
    // The source's edges come to lie on the area's edges. The other two stretch the columns or the rows only,
    // and repeat the rest.
    virtual void StretchBlt(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                            RColorOp op);
    virtual void StretchBltH(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                             RColorOp op);
    virtual void StretchBltV(const RRect& area, const RBitmap& source, const RRect& part, uint8_t opacity,
                             RColorOp op);
    // Where the flags (RPictureFlags) say, in its own proportions, and smaller when there is too little room.
    void AlignedBitBlt(const RRect& area, const RBitmap& source, const RRect& part, uint8_t flags,
                       uint8_t opacity, RColorOp op);
    // A colour through a mask, whose pixel `origin` lies in the area's corner.
    virtual void AlphaMask(const RRect& area, const RAlphaMask& mask, RPoint origin, RColor color,
                           RColorOp op);

    // Text in its rectangle, which places it and does not cut it: see RTextLayout, and RTextFlags.
    virtual void AlignedTextOut(RFont& font, const RRect& area, const RString& text, uint8_t flags,
                                RColor color, RColorOp op);

    // Lines go from the pen to the point, and take the pen along. There is one pen for whole pixels and one
    // for places between them.
    virtual void MoveTo(RPoint point);
    virtual void LineTo(RPoint point, RColor color, RColorOp op);
    virtual void MoveToF(RPointF point);
    virtual void LineToF(RPointF point, RColor color, RColorOp op);
    virtual void PolyLine(const RPointList& points, RColor color, RColorOp op);
    // Dotted in two colours. They lie in the same pixels whatever the line, so that lines meet without a
    // seam.
    virtual void TreeLine(RPoint from, RPoint to, RColor even, RColor odd);

    virtual void Rectangle(const RRect& area, RColor color, RColorOp op);
    virtual void FillRectangle(const RRect& area, RColor color, RColorOp op);
    virtual void FillRectangleGradient(const RRect& area, RColor first, RColor second,
                                       RGradientDirection direction, RColorOp op);
    // A fill that is a little lighter in the middle when it is dark, and darker when it is light.
    void FillTwoTone(const RRect& area, RColor color, int32_t difference = 16,
                     RColorOp op = RColorOp::Alphablend);
    virtual void RoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op);
    virtual void FillRoundRectangle(const RRect& area, int32_t radius, RColor color, RColorOp op);
    virtual void Circle(RPoint center, int32_t radius, RColor color, RColorOp op);
    virtual void FillCircle(RPoint center, int32_t radius, RColor color, RColorOp op);
    virtual void FillPolygon(const RPointList& points, RColor color, RColorOp op);

    // Opaque black outside the clip rectangle.
    virtual RColor GetPixel(RPoint point) const;
    virtual void SetPixel(RPoint point, RColor color);

protected:
    // For drawers that draw for themselves. They may leave the questions for the style to another one.
    explicit RDrawer(RDrawer* styleDrawer = nullptr) noexcept : inner(styleDrawer) {}

private:
    RDrawer& Inner() const;
    RPointList Move(const RPointList& points) const;

    RDrawer* inner;
    RPoint offset;
    RSize size;
};
