#include "gui/controls/RColorTones.h"

#include <algorithm>

RColor RInvertBrightness(RColor colour) noexcept {
    RColor::HSV hsv = colour.GetHSV();
    hsv.value = static_cast<uint8_t>(255 - hsv.value);
    return RColor::FromHSV(hsv, colour.alpha);
}

RColor RInvertChannels(RColor colour) noexcept {
    const auto invert = [](uint8_t channel) { return static_cast<uint8_t>(255 - channel); };
    return {invert(colour.blue), invert(colour.green), invert(colour.red), colour.alpha};
}

void RFillTwoTone(RDrawer& drawer, const RRect& area, RColor colour, int32_t difference, RColorOp op) {
    const int32_t brightness = colour.Brightest();
    const int32_t other =
        std::clamp(brightness >= 128 ? brightness - difference : brightness + difference, 0, 255);
    const auto scale = [&](uint8_t channel) {
        return static_cast<uint8_t>(brightness ? channel * other / brightness : other);
    };
    const RColor middle = {scale(colour.blue), scale(colour.green), scale(colour.red), colour.alpha};
    RRect upper = area;
    RRect lower = area;
    upper.bottom = (area.top + area.bottom) / 2;
    lower.top = upper.bottom + 1;
    drawer.FillRectangleGradient(upper, colour, middle, RGradientDirection::TopToBottom, op);
    drawer.FillRectangleGradient(lower, middle, colour, RGradientDirection::TopToBottom, op);
}
