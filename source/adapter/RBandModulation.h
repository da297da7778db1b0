#pragma once

#include <cstdint>

#include "modulators/RModulation.h"

// What the modulators move in all bands. Overlapping limits can cross each other.
enum class RBandModulation : int32_t { Limits, OverlappingLimits, Gains, Panoramas };

// Distributes the limits, gains or panoramas of the bands to the modulators at random, until all are taken.
// The other settings of the modulators stay. Call with both locks held.
void RModulateBands(RModulation& modulation, int32_t bandCount, RBandModulation kind);
