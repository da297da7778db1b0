#include "gui/raster/RColorTones.h"

RColor RInvertBrightness(RColor color) noexcept {
    RColor::HSV hsv = color.GetHSV();
    hsv.value = static_cast<uint8_t>(255 - hsv.value);
    return RColor::FromHSV(hsv, color.alpha);
}

RColor RInvertChannels(RColor color) noexcept {
    const auto invert = [](uint8_t channel) { return static_cast<uint8_t>(255 - channel); };
    return {invert(color.blue), invert(color.green), invert(color.red), color.alpha};
}
