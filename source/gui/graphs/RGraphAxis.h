#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/texts/RString.h"
#include "values/RUnitText.h"

// One direction of a graph: its values, the part of them that one sees, and the pixels that show it. Nobody
// else turns values into pixels, or pixels into values.
//
//     RGraphAxis level{.minimum = -24, .maximum = 24, .toText = RGraphDecibelText};
//     level.AddMarks(12, "{0} dB");
struct RGraphAxis {
    // A value beside the graph, with a line through it.
    struct Mark {
        double value;
        RString text;  // without one, the line is thin
    };

    double minimum = 0;
    double maximum = 1;
    std::function<RString(double value)> toText = RPercentToText;
    std::vector<Mark> marks = {};  // in their order
    int32_t parts = 4;  // that thin lines make of the room between two marks, when all of them have texts
    bool hasTexts = true;

    // How values become the numbers in those texts: value * factor + offset, or ten to the power of that.
    struct Numbers {
        RString format = "{0}%";
        double factor = 100;
        double offset = 0;
        bool arePowers = false;

        double GetZero() const noexcept { return -offset / factor; }  // the value that is shown as 0
    };
    Numbers numbers = {};

    // At equal distances. The texts show value * factor + offset, and one of them is 0 where the range has
    // it.
    void AddMarks(double step, const RString& format, double factor = 1, double offset = 0);
    // In percents, from one fraction at its minimum to another at its maximum.
    void AddPercents(double lowest, double highest);
    // From 20 Hz to 20 kHz. The values are places between both, as those of an RValueFrequencyLog.
    static RGraphAxis OfFrequencies();
    // From silence to 0 dB. The values are square roots of gains: so meters show more of what is loud.
    static RGraphAxis OfLevels();

    // What one sees, in fractions of the whole, and the pixels at its ends. From bottom to top, the first
    // pixel is the larger one.
    double viewStart = 0;
    double viewEnd = 1;
    int32_t firstPixel = 0;
    int32_t lastPixel = 0;
    void ShowLike(const RGraphAxis& other) noexcept;  // the same part, in the same pixels

    double ToFraction(double value) const noexcept { return (value - minimum) / (maximum - minimum); }
    double ToPixel(double value) const noexcept;  // no farther away than can be drawn, and never NaN
    int32_t ToWholePixel(double value) const noexcept;
    double ToValue(double pixel) const noexcept;
    double GetPixelSize() const noexcept;  // as a value

    // The grid as it is shown.
    struct Line {
        Mark mark;
        int32_t pixel;
        int32_t textStart;  // the first pixel of the text
        bool isOfGrid;      // else the axis has added it, for its text
    };
    std::vector<Line> lines = {};
    // The measure says how long a text is along the axis. Between texts there is so much space at least.
    // Where one sees fewer than two, round numbers take their place.
    void LayOut(const std::function<int32_t(const RString& text)>& measure, int32_t space);
    double Snap(double value) const noexcept;  // to the nearest line of the grid
};
