#include "gui/editors/colors/RColorField.h"

#include <algorithm>

#include "gui/controls/RStyle.h"

namespace {

// In unscaled pixels. At normal size, each pixel of the square has a colour of its own.
constexpr int32_t side = 256;
constexpr int32_t gap = 16;
constexpr int32_t barWidth = 24;

constexpr int32_t maximum = UINT8_MAX;

// Convert a pixel position along a length to a component of a colour (0 to 255), and back.
uint8_t ToPart(int32_t position, int32_t length) {
    const int32_t last = std::max(length - 1, 1);
    return static_cast<uint8_t>((std::clamp(position, 0, last) * maximum + last / 2) / last);
}
int32_t ToPosition(uint8_t part, int32_t length) {
    return (part * (length - 1) + maximum / 2) / maximum;
}

bool IsLight(RColor color) {
    return (color.green * 38469 + color.red * 19595 + color.blue * 7471) >> 16 >= 128;
}

}  // namespace

RColorField::RColorField(RControl& newParent, const RString& newName) : RControl(newParent, newName) {
    SetControlType(RControlType::NoBackground);
    isTabStop = false;  // the sliders are for the keyboard
    looksPressed = false;
}

void RColorField::SetBarPart(Part part) {
    barPart = part;
    Invalidate();
}

void RColorField::SetColor(RColor::HSV newColor) {
    color = newColor;
    Invalidate();
}

RColorField::Parts RColorField::GetParts() const {
    using HSV = RColor::HSV;
    switch (barPart) {
        case Part::Saturation:
            return {&HSV::saturation, &HSV::hue, &HSV::value};
        case Part::Value:
            return {&HSV::value, &HSV::hue, &HSV::saturation};
        default:
            return {&HSV::hue, &HSV::saturation, &HSV::value};
    }
}

RSize RColorField::GetMinimalContentSize() {
    const RStyle& style = GetStyle();
    return {style.ScaleX(side + gap + barWidth + gap), style.ScaleY(side)};
}

RColorField::Areas RColorField::GetAreas() const {
    const RStyle& style = GetStyle();
    const RPoint corner = GetRect().Corner();
    const int32_t height = style.ScaleY(side);
    const RPoint barCorner{corner.x + style.ScaleX(side + gap), corner.y};
    return {RRect::FromCorner(corner, {style.ScaleX(side), height}),
            RRect::FromCorner(barCorner, {style.ScaleX(barWidth), height}), style.ScaleX(gap / 2)};
}

// --- Painting --------------------------------------------------------------------------------------------

void RColorField::PaintSquare(const RRect& area) {
    square.SetSize(area.Size());
    const Parts parts = GetParts();
    RColor::HSV pixelColor = color;
    for (int32_t y = 0; y < square.Height(); ++y) {
        pixelColor.*parts.up = static_cast<uint8_t>(maximum - ToPart(y, square.Height()));
        for (int32_t x = 0; x < square.Width(); ++x) {
            pixelColor.*parts.across = ToPart(x, square.Width());
            *square.At(x, y) = RColor::FromHSV(pixelColor, maximum);
        }
    }
}

// The bar shows hues at full saturation and value, whatever the current colour is.
void RColorField::PaintBar(const RRect& area) {
    bar.SetSize(area.Size());
    const Parts parts = GetParts();
    RColor::HSV pixelColor = barPart == Part::Hue ? RColor::HSV{0, maximum, maximum} : color;
    for (int32_t y = 0; y < bar.Height(); ++y) {
        pixelColor.*parts.bar = static_cast<uint8_t>(maximum - ToPart(y, bar.Height()));
        std::fill_n(bar.At(0, y), bar.Width(), RColor::FromHSV(pixelColor, maximum));
    }
}

void RColorField::PaintMarkers(RDrawer& drawer, const Areas& areas) const {
    const Parts parts = GetParts();
    const RSize size = areas.square.Size();
    const RPoint markerCenter{ToPosition(color.*parts.across, size.width),
                              ToPosition(static_cast<uint8_t>(maximum - color.*parts.up), size.height)};
    const bool isOnLight = IsLight(*square.At(markerCenter.x, markerCenter.y));
    const RColor ink = isOnLight ? RColor{0, 0, 0, maximum} : RColor{maximum, maximum, maximum, maximum};
    drawer.Circle(areas.square.Corner() + markerCenter, drawer.ScaleX(4), ink, RColorOp::Alphablend);

    const int32_t y =
        areas.bar.top + ToPosition(static_cast<uint8_t>(maximum - color.*parts.bar), areas.bar.Height());
    const RColor shape = drawer.GetColor(RStdColor::Shape);
    const int32_t length = areas.markerLength;
    drawer.FillRectangle({areas.bar.left - length, y, areas.bar.left - 1, y}, shape, RColorOp::Alphablend);
    drawer.FillRectangle({areas.bar.right + 1, y, areas.bar.right + length, y}, shape, RColorOp::Alphablend);
}

void RColorField::PaintContent(RDrawer& drawer) {
    const Areas areas = GetAreas();
    const Parts parts = GetParts();
    const bool isNew = paintedPart != barPart || square.Size() != areas.square.Size();
    const auto hasChanged = [&](uint8_t RColor::HSV::*part) { return paintedColor.*part != color.*part; };
    if (isNew || hasChanged(parts.bar)) PaintSquare(areas.square);
    if (isNew || hasChanged(parts.across) || hasChanged(parts.up)) PaintBar(areas.bar);
    paintedPart = barPart;
    paintedColor = color;

    drawer.BitBlt(areas.square, square, {}, maximum, RColorOp::Copy);
    drawer.BitBlt(areas.bar, bar, {}, maximum, RColorOp::Copy);
    PaintMarkers(drawer, areas);
}

// --- The mouse -------------------------------------------------------------------------------------------

// A drag stays in the square or on the bar where it began. So the user can go beyond the edge to get the
// outermost colour.
bool RColorField::OnEvent(const RSystemEvent& event) {
    const bool isPress = event.type == RSystemEvent::LeftDown;
    if (!isPress && event.type != RSystemEvent::MouseMove) return RControl::OnEvent(event);
    const Areas areas = GetAreas();
    const RPoint point = ToControl(event);
    if (isPress) dragged = point.x >= areas.bar.left - areas.markerLength ? Dragged::Bar : Dragged::Square;
    if (!IsPressed() || dragged == Dragged::Nothing) return true;

    const Parts parts = GetParts();
    const RSize size = areas.square.Size();
    const auto height = static_cast<uint8_t>(maximum - ToPart(point.y - areas.square.top, size.height));
    if (dragged == Dragged::Bar) {
        color.*parts.bar = height;
    } else {
        color.*parts.across = ToPart(point.x - areas.square.left, size.width);
        color.*parts.up = height;
    }
    Invalidate();
    PostChangeEvent();
    return true;
}
