#pragma once

#include <functional>
#include <span>
#include <vector>

#include "gui/RGeometry.h"
#include "gui/raster/RColor.h"
#include "gui/raster/RColorOp.h"

class RDrawer;
class RStyle;

// A curve over the columns of an area, with a fill between it and the ground: an envelope, a waveform.
struct RCurve {
    double lineWidth;
    RRect area;
    int32_t ground;  // a row
    std::function<double(double column)> getRow;
    std::vector<double> corners = {};  // that its line has between the columns, in their order
};

struct RCurveColors {
    RColor line;
    RColor top;     // of the fill in each column
    RColor bottom;  // there
};

// Only what the clip rectangle shows. What is painted again looks as before.
void RPaintCurve(RDrawer& drawer, const RCurve& curve, const RCurveColors& colors,
                 RColorOp op = RColorOp::Alphablend);

// A line from point to point, round at its corners.
void RPaintStroke(RDrawer& drawer, double width, std::span<const RPointF> points, RColor color,
                  RColorOp op = RColorOp::Alphablend);
// As thin as can be, and no thinner on a screen with smaller pixels.
double RGetLineWidth(const RStyle& style);
