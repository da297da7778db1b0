#pragma once

#include "gui/RGeometry.h"

// Cuts a line down to the part inside a rectangle. The line then runs from left to right; an upright one
// keeps its direction. False when nothing of it is left: the points then mean nothing.
bool RClipLineToRect(const RRect& clip, RPoint& from, RPoint& to) noexcept;

// For lines between pixels: the rectangle reaches from the middle of its first pixel to the middle of its
// last, so that it holds nothing when it is one pixel wide or high. False also for ends that are infinite or
// no number.
bool RClipLineToRectF(const RRect& clip, RPointF& from, RPointF& to) noexcept;
