#pragma once

#include <cstdint>

#include "modulators/RModulation.h"

// What the modulators can share among them. Limits that overlap may change their order.
enum class RBandModulation : int32_t { Limits, OverlappingLimits, Gains, Panoramas };

// Lets the modulators move the bands, each some at random, until all are taken. Their other settings stay.
// With both locks held.
void RModulateBands(RModulation& modulation, int32_t bandCount, RBandModulation kind);
