#pragma once

#include "gui/RGeometry.h"
#include "gui/raster/RColor.h"
#include "gui/raster/RColorOp.h"

// Every colour operation is written once, as a rule for pixels, and draws spans: runs of pixels in one row of
// a bitmap. Whoever draws only finds the spans.
//
//     const RSpanFunctions& draw = RGetSpanFunctions(RColorOp::Overlay);
//     draw.solid(bitmap.At(left, y), right - left + 1, color, 255);
//
// They clip nothing (RPaint does); a count below 1 draws nothing. A coverage or opacity says how much of the
// colour reaches a pixel, from 0 to 255. Even 0 is drawn: most operations then darken a pixel by 1, as they
// do in every other mixture, and Copy makes it transparent.
struct RSpanFunctions {
    void (*solid)(RColor* row, int32_t count, RColor color, uint8_t coverage);
    // A coverage for each pixel. Letters and lines leave the pixels alone that they do not cover
    // (skipUncovered). They are small, so this draws all their rows at once; a step leads to the next row.
    void (*mask)(RColor* corner, int32_t rowStep, RSize size, RColor color, const uint8_t* coverage,
                 int32_t coverageStep, bool skipUncovered);
    // A colour for each pixel. Transparent ones change nothing, but for the operations that take colours
    // without their alpha, Copy and AddAndOverflow. The source may lie in the same row, but not less than
    // `count` before it.
    void (*row)(RColor* row, int32_t count, const RColor* source, uint8_t opacity);
};

// RColorOp::None, and what is no operation, draws nothing.
const RSpanFunctions& RGetSpanFunctions(RColorOp op) noexcept;

// Two rows of colours mixed into a third one: as much of the second as `part` says, from 0 to 255.
void RMixRows(RColor* mixed, int32_t count, const RColor* first, const RColor* second,
              const uint8_t* part) noexcept;
