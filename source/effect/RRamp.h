#pragma once

#include <cstdint>

// A number that moves evenly from frame to frame, so that a change makes no click.
struct RRamp {
    float At(int32_t frame) const noexcept { return start + static_cast<float>(frame) * step; }

    float start = 0;
    float step = 0;
};
