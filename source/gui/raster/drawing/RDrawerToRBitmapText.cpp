#include "gui/raster/RColorFunctions.h"
#include "gui/raster/drawing/RDrawerToRBitmap.h"
#include "gui/raster/fonts/RFont.h"
#include "gui/raster/fonts/RTextLayout.h"

void RDrawerToRBitmap::AlignedTextOut(RFont& font, const RRect& area, const RString& text, uint8_t flags,
                                      RColor color, RColorOp op) {
    if (color.alpha == 0) return;
    const RTextLayout layout(font, text, area, flags);
    constexpr int32_t smallestLineWithShadow = 11;  // on smaller text, a shadow would only blur the letters
    const RColor shadow = RMultiplyAlpha(RInvertChannels(color), textShadowAlpha);
    if (font.GetLineHeight() >= smallestLineWithShadow && shadow.alpha > 0)
        layout.Draw({*target, shadow, op}, {1, 1});
    layout.Draw({*target, color, op});
}
