#pragma once

#include <cstdint>

// Resamples a curve to another number of points by linear interpolation. Its ends keep their values. The
// buffers must not overlap.
void RResampleLinear(float* target, int32_t targetCount, const float* source, int32_t sourceCount);
