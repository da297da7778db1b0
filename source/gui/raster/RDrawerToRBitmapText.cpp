#include "gui/raster/RDrawerToRBitmap.h"
#include "gui/raster/RFont.h"
#include "gui/raster/RTextLayout.h"

void RDrawerToRBitmap::AlignedTextOut(RFont& font, const RRect& area, const RString& text, uint8_t flags,
                                      RColor colour, RColorOp op) {
    if (colour.alpha == 0) return;
    const RTextLayout layout(font, text, area, flags);
    constexpr int32_t smallestLineWithShadow = 11;  // below, a shadow would only blur the letters
    const auto shadowAlpha = static_cast<uint8_t>((colour.alpha + 1) * textShadowAlpha >> 8);
    if (font.GetLineHeight() >= smallestLineWithShadow && shadowAlpha > 0) {
        const RColor shadow = {static_cast<uint8_t>(255 - colour.blue),
                               static_cast<uint8_t>(255 - colour.green),
                               static_cast<uint8_t>(255 - colour.red), shadowAlpha};
        layout.Draw({*target, shadow, op}, {1, 1});
    }
    layout.Draw({*target, colour, op});
}
