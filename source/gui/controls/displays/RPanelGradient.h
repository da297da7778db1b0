#pragma once

#include "gui/controls/displays/RStatic.h"

// A title on a vertical gradient, with optional thin lines at the edges. It posts onChange when it is
// pressed. After changing its members, call Invalidate.
class RPanelGradient : public RStatic {
public:
    RPanelGradient(RControl& newParent, const RString& newName, RContentDataRef newContent = {});

    struct Shade {
        RStdColor color;
        float brightness = 1;                 // factor for the style's colour
        std::optional<RColor> ownColor = {};  // replaces the style's colour
    };
    Shade top{RStdColor::Light};
    Shade bottom{RStdColor::Dark};
    std::optional<Shade> leftLine;
    std::optional<Shade> topLine;
    std::optional<Shade> rightLine;
    std::optional<Shade> bottomLine;

    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    RStdCursor GetCursor(RPoint point) override;
};

// The same from dark grey to black, in every style.
class RPanelGradientBlack : public RPanelGradient {
public:
    RPanelGradientBlack(RControl& newParent, const RString& newName, RContentDataRef newContent = {})
        : RPanelGradient(newParent, newName, std::move(newContent)) {
        top.ownColor = RColor{64, 64, 64, 255};
        bottom.ownColor = RColor{0, 0, 0, 255};
    }
};
