#pragma once
// The fast Fourier transform of 2^order real samples, orders 0 to 27:
//
//     RFftRealContext* context = nullptr;
//     RFftRealCreate(&context, 12, RFftScaleInverse, 0);  // once for each size: 4,096 samples
//     RFftRealForwardInPlace(samples, context, nullptr);  // samples become their spectrum...
//     RFftRealInverseInPlace(samples, context, nullptr);  // ...and samples again
//     RFftRealFree(context);
//
// The spectrum of N samples x, X[k] = sum of x[n] e^(-2 pi i n k / N), replaces the samples: first X[0] and
// X[N/2], which are real, then the real and the imaginary part of X[1] to X[N/2 - 1]. A forward and an
// inverse transform together multiply the samples by N, unless the context scales them.
//
// Transforms allocate nothing and only read their context, so several threads may share it. The data needs no
// alignment, but a multiple of 32 bytes is fastest. A call that fails changes nothing.
#include "vector/RVecTypes.h"

struct RFftRealContext;

enum RFftScale : int32_t {
    RFftScaleForward = 1,  // the forward transform divides by N
    RFftScaleInverse = 2,  // the inverse transform divides by N
    RFftScaleSqrt = 4,     // both divide by the square root of N
    RFftScaleNone = 8,
};

// Returns -15 for an invalid order and -16 for an invalid scale. `hint` has no effect.
RVecStatus RFftRealCreate(RFftRealContext** out, int32_t order, int32_t scale, int32_t hint);
RVecStatus RFftRealFree(RFftRealContext* context);

// Gets the size of the work buffer for a transform in bytes. It needs no alignment. Callers may pass null
// instead of a buffer, because the transforms work in place.
RVecStatus RFftRealGetBufferSize(const RFftRealContext* context, int32_t* bytes);

RVecStatus RFftRealForwardInPlace(float* samples, const RFftRealContext* context, void* workBuffer);
RVecStatus RFftRealInverseInPlace(float* spectrum, const RFftRealContext* context, void* workBuffer);

// The same from one array to another. Both may be the same array, but must not overlap in any other way.
RVecStatus RFftRealForwardCore(const float* samples, float* spectrum, const RFftRealContext* context,
                               void* workBuffer);
RVecStatus RFftRealInverseCore(const float* spectrum, float* samples, const RFftRealContext* context,
                               void* workBuffer);
