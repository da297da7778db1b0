#pragma once
// Recursive filters for streams of samples, filtered block by block:
//
//     RIirStateFloatInDouble* state = nullptr;
//     const double taps[] = {b0, b1, b2, a0, a1, a2};  // of each section
//     RIirCreateBiquadFloatInDouble(&state, taps, 1, nullptr);
//     RIirFilterFloatInDouble(samples, samples, count, state);  // as often as you like, with any count
//     RIirSetTapsFloatInDouble(otherTaps, state);  // keeps the delay line of the filter
//     RIirFreeFloatInDouble(state);
//
// Use a state on one thread at a time, and only in the processor variant that created it. Filtering and
// setting taps don't allocate. A call that fails leaves the filter unchanged.
#include "vector/RVecTypes.h"

template <class Sample, class Tap>
struct RIirState;
using RIirStateDouble = RIirState<double, double>;
using RIirStateFloatInDouble = RIirState<float, double>;  // float samples, everything else in double
using RIirStateFloat = RIirState<float, float>;

// Creates a cascade of second-order sections in *out. `taps` contains 6 numbers for each section. If any a0
// or b0 is 0, this returns -10 and sets *out to null. `delay` contains the 2 initial values of each section's
// delay line. If it is null, the filter starts from silence.
RVecStatus RIirCreateBiquadDouble(RIirStateDouble** out, const double* taps, int32_t sections,
                                  const double* delay);
RVecStatus RIirCreateBiquadFloatInDouble(RIirStateFloatInDouble** out, const double* taps, int32_t sections,
                                         const double* delay);
RVecStatus RIirCreateBiquadFloat(RIirStateFloat** out, const float* taps, int32_t sections,
                                 const float* delay);

RVecStatus RIirSetTapsDouble(const double* taps, RIirStateDouble* state);
RVecStatus RIirSetTapsFloatInDouble(const double* taps, RIirStateFloatInDouble* state);
RVecStatus RIirSetTapsFloat(const float* taps, RIirStateFloat* state);

// `src` and `dst` may be the same array.
RVecStatus RIirFilterDouble(const double* src, double* dst, int32_t len, RIirStateDouble* state);
RVecStatus RIirFilterFloatInDouble(const float* src, float* dst, int32_t len, RIirStateFloatInDouble* state);
RVecStatus RIirFilterFloat(const float* src, float* dst, int32_t len, RIirStateFloat* state);

RVecStatus RIirFreeDouble(RIirStateDouble* state);
RVecStatus RIirFreeFloatInDouble(RIirStateFloatInDouble* state);
RVecStatus RIirFreeFloat(RIirStateFloat* state);
