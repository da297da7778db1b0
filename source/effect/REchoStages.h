#pragma once

#include <cstdint>

#include "dsp/filters/RVectorIIRFilter.h"

// The inner loops of the delay, which exist once for each kind of processor. They treat a run of sound at a
// time, of at most this many frames.
constexpr int32_t RMaximalRun = 128;

// A number that moves evenly from frame to frame.
struct RRamp {
    float start = 0;
    float step = 0;
};

// How much left and right get of themselves, and then how much they get of each other. Any other number of
// channels than two has no sides: each gets what left gets of itself.
using RSides = float __attribute__((vector_size(16)));

// What a tap makes of its sources and of its echoes: what goes into its line, and what is heard.
struct REchoWeights {
    RSides source{}, echo{}, output{};
};
struct REchoSignals {
    int32_t channelCount;
    const float* const* sources;
    const float* const* echoes;
    float* const* lines;
    float* const* outputs;
    bool isAdding;  // to what is in the outputs
    float limit;    // of what goes into the line
};
// From some weights, at 0, to others.
void RPassEchoes(const REchoWeights& from, const REchoWeights& to, RRamp fade, const REchoSignals& signals,
                 int32_t count);

// From the signal, at 0, to the other one.
void RCrossfade(RRamp fade, const float* other, float* signal, int32_t count);

// Four signals, in place, each through one filter or through two in series. That takes little longer than one
// signal. All filters of a row have the same design. What comes out stays within the limit.
using RTwoFilters = RVectorIIRFilter<double __attribute__((vector_size(16)))>;
struct RFilterRow {
    RTwoFilters filters[2];
};
void RFilterSignals(RFilterRow* const* rows, int32_t rowCount, float* const* signals, float limit,
                    int32_t count);

// Bends a signal along tanh(pi x) / tanh(pi) up to 1. The squares of what that changes are even harmonics.
void RClip(const float* signal, float evenHarmonics, float* clipped, int32_t count);

// Mixes a signal with its clipped one, which loses its slow mean: that of every second frame. Each value
// comes out of the one that lies eight frames back, in the same way in runs of any length, and a processor
// computes eight at once.
struct RSlowMean {
    static constexpr int32_t past = 8;
    float sound[past]{};
    float means[past]{};
};
// What was clipped begins with the sound of the past. The mean has a speed for each two frames.
void RMixClipped(RRamp amount, float meanSpeed, const float* clipped, RSlowMean& mean, float* signal,
                 int32_t count);
