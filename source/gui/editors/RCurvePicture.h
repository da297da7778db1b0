#pragma once

#include <functional>

#include "gui/controls/RControl.h"

// A small picture of a curve, for buttons and menus: its line, and what lies between it and the ground. It
// has the colours of whatever shows it. Places and values go from 0 to 1. A thin frame can stand around it.
//
//     RMakeCurvePicture(*this, {48, 48}, [](double place) { return place * place; })
RContentImage RMakeCurvePicture(const RControl& shownOn, RSize size,
                                const std::function<double(double place)>& getValue, double ground = 0,
                                bool hasFrame = false);
