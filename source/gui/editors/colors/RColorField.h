#pragma once

#include "gui/controls/RControl.h"
#include "gui/raster/RBitmap.h"

// A field to pick a colour from. A square shows two of hue, saturation and value, and the bar beside it the
// third one. Posts onChange during a drag.
class RColorField final : public RControl {
public:
    RColorField(RControl& newParent, const RString& newName);

    enum class Part { Hue, Saturation, Value };
    void SetBarPart(Part part);

    RColor::HSV GetColor() const noexcept { return color; }
    void SetColor(RColor::HSV newColor);

    RSize GetMinimalContentSize() override;
    RStretch GetStretch() const override { return {false, false}; }
    void PaintContent(RDrawer& drawer) override;
    bool OnEvent(const RSystemEvent& event) override;
    void OnPressCancelled() override { dragged = Dragged::Nothing; }
    RStdCursor GetCursor(RPoint) override { return RStdCursor::Cross; }

private:
    struct Areas {
        RRect square;
        RRect bar;
        int32_t markerLength;  // beside the bar
    };
    Areas GetAreas() const;
    struct Parts {
        uint8_t RColor::HSV::*bar;
        uint8_t RColor::HSV::*across;
        uint8_t RColor::HSV::*up;
    };
    Parts GetParts() const;
    void PaintSquare(const RRect& area);
    void PaintBar(const RRect& area);
    void PaintMarkers(RDrawer& drawer, const Areas& areas) const;

    RColor::HSV color{0, 128, 128};
    Part barPart = Part::Hue;
    enum class Dragged { Nothing, Square, Bar } dragged = Dragged::Nothing;

    // Cached pictures, which are only painted again if the colour or the size has changed.
    RBitmap square;
    RBitmap bar;
    RColor::HSV paintedColor;
    Part paintedPart = Part::Hue;
};
