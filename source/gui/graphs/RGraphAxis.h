#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/texts/RString.h"
#include "values/RUnitText.h"

// One axis of a graph: its values, the visible part of them, and the pixels that show it. All conversions
// between values and pixels are made here.
//
//     RGraphAxis level{.minimum = -24, .maximum = 24, .toText = RGraphDecibelText};
//     level.AddMarks(12, "{0} dB");
struct RGraphAxis {
    // A value that has a grid line, and usually a text beside the graph.
    struct Mark {
        double value;
        RString text;  // if empty, the line is thin
    };

    double minimum = 0;
    double maximum = 1;
    std::function<RString(double value)> toText = RPercentToText;
    std::vector<Mark> marks = {};  // in ascending order
    // Thin lines divide the space between two texts into this many parts. 1: the marks without a text are the
    // thin lines.
    int32_t parts = 4;
    bool hasTexts = true;

    // Adds marks at equal distances, beginning at the minimum. The texts show value * factor + offset.
    void AddMarks(double step, const RString& format, double factor = 1, double offset = 0);
    // Returns a logarithmic axis from 20 Hz to 20 kHz. Its values run from 0 to 1, like the positions of an
    // RValueFrequencyLog.
    static RGraphAxis ForFrequencies();
    // Returns an axis from silence to 0 dB. Its values are square roots of gains, which gives loud levels
    // more room.
    static RGraphAxis ForLevels();

    // The visible part of the axis, in fractions of its range, and the pixels at both ends. On a vertical
    // axis, values grow upwards, so firstPixel is larger than lastPixel.
    double viewStart = 0;
    double viewEnd = 1;
    int32_t firstPixel = 0;
    int32_t lastPixel = 0;
    void CopyView(const RGraphAxis& other) noexcept;  // copies the visible part and its pixels

    double ToFraction(double value) const noexcept { return (value - minimum) / (maximum - minimum); }
    double ToPixel(double value) const noexcept;  // limited to what can be drawn, never NaN
    int32_t ToWholePixel(double value) const noexcept;
    double ToValue(double pixel) const noexcept;
    double GetPixelSize() const noexcept;  // in values

    // The lines that are painted. LayOut computes them.
    struct Line {
        Mark mark;
        int32_t pixel;
        int32_t textStart;  // the first pixel of the text
    };
    std::vector<Line> lines = {};
    // Chooses the lines and texts to show. `measure` returns the length of a text along the axis, and `space`
    // is the least distance between texts, both in pixels. If a tenth of the range or less is visible, the
    // marks are replaced by values at about this distance.
    void LayOut(const std::function<int32_t(const RString& text)>& measure, int32_t space, int32_t distance);
    double Snap(double value) const noexcept;  // to the nearest line or end, if the lines are at marks

private:
    bool ShowsMarks() const noexcept;
};
