#pragma once

#include <cstdint>

#include "dsp/filters/RVectorIIRFilter.h"

// The inner loops of the delay, which are compiled once for each supported instruction set. They process a
// run of at most this many frames at a time.
constexpr int32_t RMaximalRun = 128;

// A number that changes linearly from frame to frame.
struct RRamp {
    float start = 0;
    float step = 0;
};

// Stereo mixing weights: left to left, right to right, right to left, left to right. With any other number of
// channels, all of them use the first weight.
using RStereoMatrix = float __attribute__((vector_size(16)));

// The mixing weights of a tap. `source` and `echo` scale what goes into its delay line, `output` scales the
// echoes that are heard.
struct REchoWeights {
    RStereoMatrix source{}, echo{}, output{};
};
struct REchoSignals {
    int32_t channelCount;
    const float* const* sources;
    const float* const* echoes;
    float* const* lines;
    float* const* outputs;
    bool isAdding;  // adds to the outputs instead of overwriting them
};
// Mixes the signals of a tap with weights that lie between `from` (fade 0) and `to` (fade 1). A fade without
// a step has ended, so only `to` counts.
void RMixEchoes(const REchoWeights& from, const REchoWeights& to, RRamp fade, const REchoSignals& signals,
                int32_t count);

// Crossfades in place between `signal` (fade 0) and `other` (fade 1).
void RCrossfade(RRamp fade, const float* other, float* signal, int32_t count);

// Filters four signals in place, each through one filter or through two in series. This takes little longer
// than one signal. All filters of a row have the same design. The output is clipped to the limit.
using RTwoFilters = RVectorIIRFilter<double __attribute__((vector_size(16)))>;
struct RFilterRow {
    RTwoFilters filters[2];
};
void RFilterSignals(RFilterRow* const* rows, int32_t rowCount, float* const* signals, float limit,
                    int32_t count);

// Clips a signal softly with the curve tanh(pi x) / tanh(pi), which ends at 1. The even harmonics are the
// square of what this changes.
void RClip(const float* signal, float evenHarmonics, float* clipped, int32_t count);

// The state of RMixClipped for one signal. RMixClipped removes the slow mean from the clipped sound. The mean
// is taken over every second frame, and each value is computed from the one eight frames before. So the
// result doesn't depend on the length of the runs, and processors can compute eight values at once.
struct RDCBlockerState {
    static constexpr int32_t historyLength = 8;
    float sound[historyLength]{};
    float means[historyLength]{};
};
// Mixes a signal with its clipped version, in place. `clipped` starts with the last
// `RDCBlockerState::historyLength` frames of the previous run. `meanSpeed` is for two frames.
void RMixClipped(RRamp amount, float meanSpeed, const float* clipped, RDCBlockerState& mean, float* signal,
                 int32_t count);
