#pragma once

#include <cstdint>

// Stretches or squeezes a curve onto another number of points; its ends stay where they are.
// The two must not overlap.
void RResampleLinear(float* target, int32_t targetCount, const float* source, int32_t sourceCount);
