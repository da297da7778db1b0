#include "gui/raster/RColorFunctions.h"

// Compares the luminance, to which green contributes most and blue least. The light that a screen emits is
// about the square of the channel's value.
bool RIsDark(RColor color) noexcept {
    const auto light = [](int32_t channel) { return channel * channel / (255.0 * 255.0); };
    return 0.21 * light(color.red) + 0.72 * light(color.green) + 0.07 * light(color.blue) < 0.18;
}

RColor RInvertBrightness(RColor color) noexcept {
    RColor::HSV hsv = color.GetHSV();
    hsv.value = static_cast<uint8_t>(255 - hsv.value);
    return RColor::FromHSV(hsv, color.alpha);
}

RColor RInvertChannels(RColor color) noexcept {
    const auto invert = [](uint8_t channel) { return static_cast<uint8_t>(255 - channel); };
    return {invert(color.blue), invert(color.green), invert(color.red), color.alpha};
}
