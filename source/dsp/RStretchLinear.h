#pragma once

#include <cstdint>

// Stretches or squeezes a curve onto another number of points, in place; its ends stay as they are. There
// must be room for the longer of the two.
void RStretchLinear(float* values, int32_t oldLength, int32_t newLength) noexcept;
