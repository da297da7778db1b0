#pragma once

#include <functional>

#include "gui/controls/RControl.h"

// Makes a small picture of a curve for buttons and menus: its line, and a fill between the line and
// `baseline`. The picture takes the colours of the control that shows it. Positions and values run from 0
// to 1.
//
//     RMakeCurvePicture(*this, {48, 48}, [](double position) { return position * position; })
RContentImage RMakeCurvePicture(const RControl& control, RSize size,
                                const std::function<double(double position)>& getValue, double baseline = 0,
                                bool hasFrame = false);
