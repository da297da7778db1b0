#pragma once

#include "gui/controls/displays/RStatic.h"

// A title on a ground that goes from one colour at the top to another one at the bottom, and thin lines at
// those edges that shall have one. It posts onChange when it is pressed. After changes of its members, call
// Invalidate.
class RPanelGradient : public RStatic {
public:
    RPanelGradient(RControl& newParent, const RString& newName, RContentDataRef newContent = {});

    struct Shade {
        RStdColor color;
        float brightness = 1;                 // of the style's colour, which it multiplies
        std::optional<RColor> ownColor = {};  // instead of that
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

// The same from dark grey to black, whatever the style.
class RPanelGradientBlack : public RPanelGradient {
public:
    RPanelGradientBlack(RControl& newParent, const RString& newName, RContentDataRef newContent = {})
        : RPanelGradient(newParent, newName, std::move(newContent)) {
        top.ownColor = RColor{64, 64, 64, 255};
        bottom.ownColor = RColor{0, 0, 0, 255};
    }
};
