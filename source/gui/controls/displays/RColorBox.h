#pragma once

#include "gui/controls/displays/RStatic.h"

// A rectangle in one colour, with a content on top. After changing its members, call Invalidate.
class RColorBox : public RStatic {
public:
    explicit RColorBox(RControl& newParent, const RString& newName = {}, RContentDataRef newContent = {},
                       bool shouldStretch = true);

    RStdColor color = RStdColor::Shape;
    std::optional<RColor> ownColor;  // replaces the style's colour
    uint8_t alpha = 255;
    int32_t cornerRadius = 0;
    int32_t inset = 0;  // empty space around the rectangle

    RSize GetMinimalContentSize() override;
    void PaintContent(RDrawer& drawer) override;
};
