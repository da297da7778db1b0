#pragma once

#include "gui/raster/RColor.h"

// Colours that are made of others.

// One opacity seen through another one.
inline uint8_t RFade(int32_t alpha, int32_t by) noexcept {
    return static_cast<uint8_t>(((alpha + 1) * by) >> 8);
}
inline RColor RFade(RColor color, int32_t by) noexcept {
    color.alpha = RFade(color.alpha, by);
    return color;
}

// Whether white can be read on it better than black.
bool RIsDark(RColor color) noexcept;

// The colour that text gets in inverted surroundings: as dark as it was bright.
RColor RInvertBrightness(RColor color) noexcept;
// The same for red, green and blue each: black becomes white.
RColor RInvertChannels(RColor color) noexcept;
