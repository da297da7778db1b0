#pragma once

#include "gui/raster/RColor.h"

// Functions that derive a colour from another.

// Multiplies an opacity, or the alpha of a colour, by another opacity. 255 stands for 1.
inline uint8_t RMultiplyAlpha(int32_t alpha, int32_t opacity) noexcept {
    return static_cast<uint8_t>(((alpha + 1) * opacity) >> 8);
}
inline RColor RMultiplyAlpha(RColor color, int32_t opacity) noexcept {
    color.alpha = RMultiplyAlpha(color.alpha, opacity);
    return color;
}

// Returns whether white text is easier to read on this colour than black text.
bool RIsDark(RColor color) noexcept;

// Inverts the brightness and keeps the hue, for text whose background is inverted.
RColor RInvertBrightness(RColor color) noexcept;
// Inverts red, green and blue separately: black becomes white.
RColor RInvertChannels(RColor color) noexcept;
