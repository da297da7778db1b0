#pragma once

#include <functional>
#include <span>
#include <vector>

#include "gui/RGeometry.h"
#include "gui/raster/RColor.h"
#include "gui/raster/RColorOp.h"

class RDrawer;
class RStyle;

// A curve across the pixel columns of an area, such as an envelope or a waveform, with a fill between the
// curve and the baseline.
struct RCurve {
    double lineWidth;
    RRect area;
    int32_t baseline;  // pixel row where the fill ends
    std::function<double(double column)> getRow;
    std::vector<double> corners = {};  // where the line has corners between columns, ascending
};

struct RCurveColors {
    RColor line;
    RColor top;     // of the fill, at the top of each column
    RColor bottom;  // of the fill, at the bottom of each column
};

// Paints the part that lies in the clip rectangle. Repainting any part gives the same pixels as painting all
// of it.
void RPaintCurve(RDrawer& drawer, const RCurve& curve, const RCurveColors& colors,
                 RColorOp op = RColorOp::Alphablend);

// Paints a line through all points, with round corners.
void RPaintStroke(RDrawer& drawer, double width, std::span<const RPointF> points, RColor color,
                  RColorOp op = RColorOp::Alphablend);
// Returns the width of a thin line: one pixel, or more if the style is larger than normal.
double RGetLineWidth(const RStyle& style);
