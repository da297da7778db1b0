#pragma once

#include "gui/RGeometry.h"
#include "gui/raster/RColor.h"
#include "gui/raster/RColorOp.h"

// The functions that draw with one colour operation. They draw spans, which are runs of pixels in one row of
// a bitmap, so a shape only has to find its spans:
//
//     const RSpanFunctions& draw = RGetSpanFunctions(RColorOp::Overlay);
//     draw.solid(bitmap.At(left, y), right - left + 1, color, 255);
//
// They don't clip (RPaint does), and draw nothing if the count is below 1. Coverage and opacity are the
// amount of colour that a pixel gets, from 0 to 255. Even 0 is drawn: most operations then darken the pixel
// by 1, as every blend does, and Copy makes it transparent.
struct RSpanFunctions {
    void (*solid)(RColor* row, int32_t count, RColor color, uint8_t coverage);
    // Draws one colour with a separate coverage for each pixel. With skipUncovered, pixels with coverage 0
    // stay unchanged, as letters and lines need it. Masks are small, so one call draws all their rows; the
    // steps are the distances between two rows.
    void (*mask)(RColor* corner, int32_t rowStep, RSize size, RColor color, const uint8_t* coverage,
                 int32_t coverageStep, bool skipUncovered);
    // Draws a separate colour for each pixel. Transparent source pixels change nothing, except with Copy and
    // AddAndOverflow, which use colours regardless of their alpha. The source may lie in the same row, but
    // must not begin less than `count` pixels before `row`.
    void (*row)(RColor* row, int32_t count, const RColor* source, uint8_t opacity);
};

// For RColorOp::None and invalid values, returns functions that draw nothing.
const RSpanFunctions& RGetSpanFunctions(RColorOp op) noexcept;

// Mixes two rows of colours into a third one. `weights` are the shares of the second one, from 0 to 255.
void RMixRows(RColor* mixed, int32_t count, const RColor* first, const RColor* second,
              const uint8_t* weights) noexcept;
