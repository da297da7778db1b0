#pragma once

#include <cmath>
#include <optional>

#include "gui/controls/RControl.h"

class RButton;

// A bar of lights along the longer side of the control, upwards or to the right. Any number of ranges can be
// lit:
//
//     auto& bar = panel.Add<RBarMeter>("level");
//     bar.ranges = {{.to = 0.7, .threshold = 0.9}};
//     bar.Actualise();  // repaints only the lights that have changed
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
        double threshold = HUGE_VAL;  // lights from here on have the upper tone
        Tone tone{RStdColor::Shape};
        Tone upperTone{RStdColor::Red};
        bool isEnabled = true;
    };
    std::vector<Range> ranges;  // later ones lie on top

    // After changes, call Update.
    double minimum = 0;
    double maximum = 1;
    int32_t pitch = 2;  // between lights, in unscaled pixels, including a gap of one

    // Adds a text below the bar or to its right. A click on the text counts as a click on the meter.
    RButton& AddLabel(bool isAtRight, RStdFont font, RSize minimalSize);

    void Actualise() override;
    void UpdateGeometry() override;
    void PaintContent(RDrawer& drawer) override;
    RStretch GetStretch() const override { return {true, true}; }

private:
    struct Scale {
        bool isUpwards;
        int32_t pitch;
        int32_t last;  // index of the last light
    };
    Scale GetScale() const;
    // Returns the tone of each light: 0 if it is off, 1 or 2 for the tones of the first range, 3 or 4 for
    // those of the second, and so on.
    std::vector<uint8_t> FindLights() const;
    RRect GetArea(const Scale& scale, int32_t first, int32_t last) const;
    void PaintLight(RDrawer& drawer, const RRect& area, RColor color) const;

    std::vector<uint8_t> lights;
};
