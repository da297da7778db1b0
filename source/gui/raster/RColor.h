#pragma once

#include <algorithm>
#include <cstdint>

class RString;

// A colour, and a pixel as it lies in memory. Colours are not premultiplied with their alpha: 0 is
// transparent, 255 opaque.
struct RColor {
    uint8_t blue = 0;
    uint8_t green = 0;
    uint8_t red = 0;
    uint8_t alpha = 0;

    uint8_t Brightest() const noexcept { return std::max({blue, green, red}); }
    uint8_t Darkest() const noexcept { return std::min({blue, green, red}); }

    // Hue 0 is red, 85 green and 170 blue, and behind 255 it begins anew. The value is the brightest channel.
    struct HSV {
        uint8_t hue = 0;
        uint8_t saturation = 0;
        uint8_t value = 0;
    };
    HSV GetHSV() const noexcept;
    static RColor FromHSV(HSV hsv, uint8_t alpha) noexcept;

    // As settings and the clipboard hold colours: two digits each for red, green, blue and alpha.
    RString ToHexText() const;
    // Any other length than 8 means an opaque colour, without digits for its alpha.
    static RColor FromHexText(const RString& text) noexcept;

    friend bool operator==(RColor, RColor) noexcept = default;
};
static_assert(sizeof(RColor) == 4);
