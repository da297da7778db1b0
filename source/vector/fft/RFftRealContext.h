#pragma once
#include "vector/fft/RealFft.h"

constexpr int32_t RFftTagReal = 6;

// What all transforms of one size have in common. The factors of their steps follow the context in the same
// block of memory, laid out for the processor variant that made them (kernels/Factors.h).
struct alignas(32) RFftRealContext {
    int32_t tag = 0;      // RFftTagReal until the context is released
    int32_t variant = 0;  // RVecDispatchIndex, when the context was made
    int32_t order = 0;
    float forwardScale = 1;
    float inverseScale = 1;
    RVecComplex* cellFactors = nullptr;
    float* laneFactors = nullptr;
    float* halfFactors = nullptr;
};
