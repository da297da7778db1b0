#include "gui/raster/RColor.h"

#include "foundation/texts/RFormatter.h"

RColor::HSV RColor::GetHSV() const noexcept {
    const int value = Brightest();
    const int range = value - Darkest();
    if (range == 0) return {0, 0, Brightest()};

    const auto getOffset = [range](int first, int second) { return (first - second) * 255 / (6 * range); };
    const int hue = red == value     ? getOffset(green, blue)
                    : green == value ? getOffset(blue, red) + 85
                                     : getOffset(red, green) + 170;
    return {static_cast<uint8_t>(hue), static_cast<uint8_t>(range * 255 / value), Brightest()};
}

RColor RColor::FromHSV(HSV hsv, uint8_t alpha) noexcept {
    const auto [hue, saturation, value] = hsv;
    if (saturation == 0) return {value, value, value, alpha};

    // The hue circle has six sectors. In each, one channel is at its full value, one is as dark as the
    // saturation allows, and one rises or falls between them.
    const int sector = hue * 6 / 256;
    const int fraction = hue * 6 % 256;
    const auto darken = [&hsv](int amount) {
        return static_cast<uint8_t>((255 - amount) * (hsv.value + 1) >> 8);
    };
    const uint8_t full = value;
    const uint8_t dark = darken(saturation);
    const uint8_t falling = darken((saturation + 1) * fraction >> 8);
    const uint8_t rising = darken((saturation + 1) * (255 - fraction) >> 8);
    switch (sector) {
        case 0:
            return {dark, rising, full, alpha};
        case 1:
            return {dark, full, falling, alpha};
        case 2:
            return {rising, full, dark, alpha};
        case 3:
            return {full, falling, dark, alpha};
        case 4:
            return {full, dark, rising, alpha};
        default:
            return {falling, dark, full, alpha};
    }
}

RString RColor::ToHexText() const {
    return RFormat("{0x;02}{1x;02}{2x;02}{3x;02}", red, green, blue, alpha);
}

RColor RColor::FromHexText(const RString& text) noexcept {
    const auto digits = static_cast<uint64_t>(text.ToInteger(16));
    const uint64_t color = text.Length() == 8 ? digits : digits << 8 | 255;
    const auto channel = [color](int shift) { return static_cast<uint8_t>(color >> shift); };
    return {channel(8), channel(16), channel(24), channel(0)};
}
