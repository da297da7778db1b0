#pragma once

#include "gui/controls/displays/RStatic.h"

// A field of one colour, with a content on top. After changes of its members, call Invalidate.
class RColorBox : public RStatic {
public:
    explicit RColorBox(RControl& newParent, const RString& newName = {}, RContentDataRef newContent = {},
                       bool shallStretch = true);

    RStdColor color = RStdColor::Shape;
    std::optional<RColor> ownColor;  // instead of the style's
    uint8_t alpha = 255;
    int32_t cornerRadius = 0;
    int32_t inset = 0;  // free room around the field

    RSize GetMinimalContentSize() override;
    void PaintContent(RDrawer& drawer) override;
};
