#pragma once
#include "vector/fft/RealFft.h"

constexpr int32_t RFftTagReal = 6;

// The data that all transforms of one size share. The factors for their steps follow in the same block of
// memory, in a layout that depends on the processor variant which created the context (kernels/Factors.h).
struct alignas(32) RFftRealContext {
    int32_t tag = 0;      // RFftTagReal until the context is released
    int32_t variant = 0;  // RVecDispatchIndex at the time of creation
    int32_t order = 0;
    float forwardScale = 1;
    float inverseScale = 1;
    RVecComplex* cellFactors = nullptr;
    float* laneFactors = nullptr;
    float* halfFactors = nullptr;
};
