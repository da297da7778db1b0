#pragma once
// Recursive filters for streams of samples, filtered block by block:
//
//     RIirStateFloatInDouble* state = nullptr;
//     const double taps[] = {b0, b1, b2, a0, a1, a2};  // of each section
//     RIirCreateBiquadFloatInDouble(&state, taps, 1, nullptr);
//     RIirFilterFloatInDouble(samples, samples, count, state);  // as often as you like, with any count
//     RIirSetTapsFloatInDouble(otherTaps, state);  // the filter goes on with its memory
//     RIirFreeFloatInDouble(state);
//
// A state serves one thread at a time, and only the processor variant that made it. Filtering and setting
// taps allocate nothing. A refused call leaves the filter as it was.
#include "vector/RVecTypes.h"

template <class Sample, class Tap>
struct RIirState;
using RIirStateDouble = RIirState<double, double>;
using RIirStateFloatInDouble = RIirState<float, double>;  // float samples, everything else in double
using RIirStateFloat = RIirState<float, float>;

// Makes a cascade of second-order sections in *out. `taps` holds 6 numbers for each section, none of which
// may have an a0 or b0 of 0 (-10, and *out is null); `delay` holds 2 for each to start from, or is null to
// start from silence.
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
