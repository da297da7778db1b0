#pragma once

#include <cstdint>

#include "dsp/crossovers/RCrossover.h"
#include "dsp/filters/RVectorIIRFilter.h"

// The inner loop of RIirCrossover, and what it works on. It exists once for each kind of processor.
//
// From the top down, each limit splits a band off the rest of the sound. A low-pass, applied twice, leaves
// the new rest. The band is what an all-pass with the same poles makes of the old rest, less the new rest: no
// high-pass is needed. The bands further up go through the same all-pass, to stay in phase. So each limit is
// an all-pass for the sum of everything, also while it moves.

// The filters at all limits.
struct RCrossoverFilters {
    static constexpr int32_t maximalSectionCount = 5;

    // Both filters of a section have the same inner signal (see RBiquadMemory):
    //
    //     low-pass: low (w + 2 w1 + w2)
    //     all-pass: a2 w + a1 w1 + w2
    //
    // Of first order, they are low (w + w1) and a1 w + w1.
    struct Section {
        double a1 = 0, a2 = 0, low = 0;
    };

    int32_t limitCount = 0;
    int32_t sectionCount = 1;  // in series, at each limit
    bool isFirstOrder = false;
    Section limits[RCrossover::maximalLimitCount][maximalSectionCount];
};

// Left and right, or any two channels.
using RStereoFrame = double __attribute__((vector_size(16)));

// What the filters remember of two channels. Each section has one memory for its low-pass, one for when this
// is applied again, and one for the all-pass of each band above the limit.
struct RCrossoverMemory {
    using Section = RBiquadMemory<RStereoFrame>[8];
    Section limits[RCrossover::maximalLimitCount][RCrossoverFilters::maximalSectionCount];
};

// Before the call the sound stands in front; after it the bands, the highest first.
struct RBandsFrame {
    RStereoFrame bands[RCrossover::maximalBandCount];
};

void RSplitBands(const RCrossoverFilters& filters, RCrossoverMemory& memory, RBandsFrame* frames,
                 int32_t count);
