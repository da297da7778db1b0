#pragma once

#include <algorithm>
#include <cstdint>

class RString;

// A colour, in the memory layout of a pixel. Colours are not premultiplied with their alpha: 0 is
// transparent, 255 opaque.
struct RColor {
    uint8_t blue = 0;
    uint8_t green = 0;
    uint8_t red = 0;
    uint8_t alpha = 0;

    uint8_t Brightest() const noexcept { return std::max({blue, green, red}); }
    uint8_t Darkest() const noexcept { return std::min({blue, green, red}); }

    // Hue 0 is red, 85 green and 170 blue; it wraps around after 255. The value is the brightest channel.
    struct HSV {
        uint8_t hue = 0;
        uint8_t saturation = 0;
        uint8_t value = 0;
    };
    HSV GetHSV() const noexcept;
    static RColor FromHSV(HSV hsv, uint8_t alpha) noexcept;

    // The format of colours in settings and on the clipboard: two hexadecimal digits each for red, green,
    // blue and alpha.
    RString ToHexText() const;
    // A text whose length isn't 8 is read as an opaque colour, without digits for alpha.
    static RColor FromHexText(const RString& text) noexcept;

    friend bool operator==(RColor, RColor) noexcept = default;
};
static_assert(sizeof(RColor) == 4);
