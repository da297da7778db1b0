#pragma once

#include <cstdint>

#include "gui/raster/RColor.h"

// One opacity seen through another one.
inline uint8_t RFade(int32_t alpha, int32_t by) noexcept {
    return static_cast<uint8_t>(((alpha + 1) * by) >> 8);
}
inline RColor RFade(RColor colour, int32_t by) noexcept {
    colour.alpha = RFade(colour.alpha, by);
    return colour;
}
