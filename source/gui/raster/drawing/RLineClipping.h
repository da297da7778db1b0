#pragma once

#include "gui/RGeometry.h"

// Clips a line to a rectangle. Afterwards the line runs from left to right; a vertical one keeps its
// direction. Returns false if no part of the line is inside; the points are undefined then.
bool RClipLineToRect(const RRect& clip, RPoint& from, RPoint& to) noexcept;

// The same for fractional positions. The rectangle extends from the centre of its first pixel to the centre
// of its last one, so it is empty if it is one pixel wide or high. Also returns false if a coordinate is
// infinite or NaN.
bool RClipLineToRectF(const RRect& clip, RPointF& from, RPointF& to) noexcept;
