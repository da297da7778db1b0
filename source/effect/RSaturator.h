#pragma once

#include <cstdint>

#include "effect/RRamp.h"

// The soft clipper of the feedback loop. Sound below a threshold stays straight; from there on it bends, and
// inputs of 1 and more give 1. An echo runs through it again on each round.
class RSaturator {
public:
    // The curves 0 to 6 bend in their own ways, any other stays straight up to 1. Gives the height of the
    // curve before it is scaled to 1.
    float Setup(int32_t newCurve, float newThreshold) noexcept;

    // For inputs of 0 and above.
    float Evaluate(float input) const noexcept;

    // Bends a part of the sound, the amount (0 to 1), and gives it even harmonics. The result has a limit,
    // however loud the sound is. `first` is where in the amount's ramp the samples begin.
    void Process(float* samples, RRamp amount, int32_t first, int32_t count) const noexcept;

    float evenHarmonics = 0;

private:
    template <class Shape>
    float Bend(const Shape& shape, float input) const noexcept;

    int32_t curve = -1;
    float threshold = 0;
    float bendWidth = 1;    // scales the rest above the threshold to the width of the shape
    float bendHeight = 1;   // and back
    float outputScale = 1;  // makes the curve end at 1
};
