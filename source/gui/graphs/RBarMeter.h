#pragma once

#include <cmath>
#include <optional>

#include "gui/controls/RControl.h"

class RButton;

// A bar of lights, upwards or to the right, whichever way is longer. What is lit are any number of ranges:
//
//     auto& bar = panel.Add<RBarMeter>("level");
//     bar.ranges = {{.to = 0.7, .threshold = 0.9}};
//     bar.Actualise();  // repaints the lights that are others now
class RBarMeter : public RControl {
public:
    explicit RBarMeter(RControl& newParent, const RString& newName = {});

    struct Tone {
        RStdColor color;
        std::optional<RColor> ownColor = {};  // instead of the style's
    };
    struct Range {
        double from = 0;
        double to = 0;
        double threshold = HUGE_VAL;  // from there on it has the other tone
        Tone tone{RStdColor::Shape};
        Tone upperTone{RStdColor::Red};
        bool isEnabled = true;
    };
    std::vector<Range> ranges;  // later ones lie on top

    // After changes, call Invalidate.
    double minimum = 0;
    double maximum = 1;
    int32_t pitch = 2;  // from light to light, with a gap of one between them

    // A text below or at the right, whose click is one of the meter.
    RButton& AddLabel(bool isAtRight, RStdFont font, RSize least);

    void Actualise() override;
    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    RStretch GetStretch() const override { return {true, true}; }

private:
    struct Scale {
        bool isUpwards;
        int32_t pitch;
        int32_t last;  // light
    };
    Scale GetScale() const;
    // For each light, 0 or the number of its tone: 1 and 2 belong to the first range.
    std::vector<uint8_t> FindLights() const;
    RRect GetPlace(const Scale& scale, int32_t first, int32_t last) const;
    void PaintLight(RDrawer& drawer, const RRect& area, RColor color) const;

    std::vector<uint8_t> lights;
};
