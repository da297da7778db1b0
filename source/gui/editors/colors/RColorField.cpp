#include "gui/editors/colors/RColorField.h"

#include <algorithm>
#include <cmath>

#include "gui/controls/RStyle.h"

namespace {

// In unscaled pixels. At normal size, each pixel of the square has a colour of its own.
constexpr int32_t side = 256;
constexpr int32_t gap = 16;
constexpr int32_t barWidth = 24;

constexpr int32_t most = UINT8_MAX;

// Convert a pixel position along a length to a component of a colour (0 to 255), and back.
uint8_t ToPart(int32_t place, int32_t length) {
    const int32_t last = std::max(length - 1, 1);
    return static_cast<uint8_t>((std::clamp(place, 0, last) * most + last / 2) / last);
}
int32_t ToPlace(uint8_t part, int32_t length) {
    return (part * (length - 1) + most / 2) / most;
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

RColorField::Places RColorField::GetPlaces() const {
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
    RColor::HSV shown = color;
    for (int32_t y = 0; y < square.Height(); ++y) {
        shown.*parts.up = static_cast<uint8_t>(most - ToPart(y, square.Height()));
        for (int32_t x = 0; x < square.Width(); ++x) {
            shown.*parts.across = ToPart(x, square.Width());
            *square.At(x, y) = RColor::FromHSV(shown, most);
        }
    }
}

// The bar shows hues at full saturation and value, whatever the present colour is.
void RColorField::PaintBar(const RRect& area) {
    bar.SetSize(area.Size());
    const Parts parts = GetParts();
    RColor::HSV shown = barPart == Part::Hue ? RColor::HSV{0, most, most} : color;
    for (int32_t y = 0; y < bar.Height(); ++y) {
        shown.*parts.bar = static_cast<uint8_t>(most - ToPart(y, bar.Height()));
        std::fill_n(bar.At(0, y), bar.Width(), RColor::FromHSV(shown, most));
    }
}

void RColorField::PaintMarkers(RDrawer& drawer, const Places& places) const {
    const Parts parts = GetParts();
    const RSize size = places.square.Size();
    const RPoint inSquare{ToPlace(color.*parts.across, size.width),
                          ToPlace(static_cast<uint8_t>(most - color.*parts.up), size.height)};
    const bool isOnLight = IsLight(*square.At(inSquare.x, inSquare.y));
    const RColor ink = isOnLight ? RColor{0, 0, 0, most} : RColor{most, most, most, most};
    drawer.Circle(places.square.Corner() + inSquare, drawer.ScaleX(4), ink, RColorOp::Alphablend);

    const int32_t y =
        places.bar.top + ToPlace(static_cast<uint8_t>(most - color.*parts.bar), places.bar.Height());
    const RColor shape = drawer.GetColor(RStdColor::Shape);
    const int32_t length = places.markerLength;
    drawer.FillRectangle({places.bar.left - length, y, places.bar.left - 1, y}, shape, RColorOp::Alphablend);
    drawer.FillRectangle({places.bar.right + 1, y, places.bar.right + length, y}, shape,
                         RColorOp::Alphablend);
}

void RColorField::PaintContent(RDrawer& drawer) {
    const Places places = GetPlaces();
    const Parts parts = GetParts();
    const bool isNew = paintedPart != barPart || square.Size() != places.square.Size();
    const auto hasChanged = [&](uint8_t RColor::HSV::*part) { return paintedColor.*part != color.*part; };
    if (isNew || hasChanged(parts.bar)) PaintSquare(places.square);
    if (isNew || hasChanged(parts.across) || hasChanged(parts.up)) PaintBar(places.bar);
    paintedPart = barPart;
    paintedColor = color;

    drawer.BitBlt(places.square, square, {}, most, RColorOp::Copy);
    drawer.BitBlt(places.bar, bar, {}, most, RColorOp::Copy);
    PaintMarkers(drawer, places);
}

// --- The mouse -------------------------------------------------------------------------------------------

// A drag stays in the square or on the bar where it began. So the user can go beyond the edge to get the
// outermost colour.
bool RColorField::OnEvent(const RSystemEvent& event) {
    const bool isPress = event.type == RSystemEvent::LeftDown;
    if (!isPress && event.type != RSystemEvent::MouseMove) return RControl::OnEvent(event);
    const Places places = GetPlaces();
    const RPoint point = ToControl(event);
    if (isPress) held = point.x >= places.bar.left - places.markerLength ? Held::Bar : Held::Square;
    if (!IsPressed() || held == Held::Nothing) return true;

    const Parts parts = GetParts();
    const RSize size = places.square.Size();
    const auto height = static_cast<uint8_t>(most - ToPart(point.y - places.square.top, size.height));
    if (held == Held::Bar) {
        color.*parts.bar = height;
    } else {
        color.*parts.across = ToPart(point.x - places.square.left, size.width);
        color.*parts.up = height;
    }
    Invalidate();
    PostChangeEvent();
    return true;
}
