#pragma once

#include "gui/raster/RDrawer.h"

// Colours that are made of others.

// The colour that text gets in inverted surroundings: as dark as it was bright.
RColor RInvertBrightness(RColor colour) noexcept;
// The same for red, green and blue each: black becomes white.
RColor RInvertChannels(RColor colour) noexcept;
// A fill that is a little lighter in the middle when it is dark, and darker when it is light.
void RFillTwoTone(RDrawer& drawer, const RRect& area, RColor colour, int32_t difference = 16,
                  RColorOp op = RColorOp::Alphablend);
