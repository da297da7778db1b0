#pragma once
// The fast Fourier transform of 2^order real samples, orders 0 to 27:
//
//     RFftRealContext* context = nullptr;
//     RFftRealCreate(&context, 12, RFftScaleInverse, 0);  // once for each size: 4,096 samples
//     RFftRealForwardInPlace(samples, context, nullptr);  // samples become their spectrum...
//     RFftRealInverseInPlace(samples, context, nullptr);  // ...and samples again
//     RFftRealFree(context);
//
// The spectrum of N samples x, X[k] = sum of x[n] e^(-2 pi i n k / N), takes the place of the samples: first
// X[0] and X[N/2], which are real, then the real and the imaginary part of X[1] to X[N/2 - 1]. A transform
// back and forth gives N times the samples, unless the context scales.
//
// Transforms only read their context, so that several threads may share it, and allocate nothing. The data
// may lie anywhere; a multiple of 32 bytes is the fastest place. A failed call changes nothing.
#include "vector/RVecTypes.h"

struct RFftRealContext;

enum RFftScale : int32_t {
    RFftScaleForward = 1,  // the forward transform divides by N
    RFftScaleInverse = 2,  // the inverse transform divides by N
    RFftScaleSqrt = 4,     // both divide by the square root of N
    RFftScaleNone = 8,
};

// -15 for other orders, -16 for other scales. The hint changes nothing.
RVecStatus RFftRealCreate(RFftRealContext** out, int32_t order, int32_t scale, int32_t hint);
RVecStatus RFftRealFree(RFftRealContext* context);

// Bytes to set aside for the work buffer of a transform, at any address. Whoever has none passes null: the
// transforms work in place.
RVecStatus RFftRealGetBufferSize(const RFftRealContext* context, int32_t* bytes);

RVecStatus RFftRealForwardInPlace(float* samples, const RFftRealContext* context, void* workBuffer);
RVecStatus RFftRealInverseInPlace(float* spectrum, const RFftRealContext* context, void* workBuffer);

// The same from one array to another; they may be one, but must not overlap otherwise.
RVecStatus RFftRealForwardCore(const float* samples, float* spectrum, const RFftRealContext* context,
                               void* workBuffer);
RVecStatus RFftRealInverseCore(const float* spectrum, float* samples, const RFftRealContext* context,
                               void* workBuffer);
