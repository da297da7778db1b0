#pragma once

#include <cstdint>

#include "dsp/crossovers/RCrossover.h"
#include "dsp/filters/RVectorIIRFilter.h"

// The inner loop of RIirCrossover with its data. It is compiled once for each supported instruction set.
//
// From the highest limit down, each one splits a band off the remaining sound. A low-pass, applied twice,
// gives the new remainder. The band is the old remainder after an all-pass with the same poles, minus the new
// remainder, so no high-pass is needed. The higher bands go through the same all-pass to stay in phase. So
// for the sum of all bands, each limit is an all-pass, even while it moves.

// The coefficients of the filters at all limits.
struct RCrossoverFilters {
    static constexpr int32_t maximalSectionCount = 5;

    // Both filters of a section share the inner signal w (see RBiquadMemory):
    //
    //     low-pass: low (w + 2 w1 + w2)
    //     all-pass: a2 w + a1 w1 + w2
    //
    // First-order filters are low (w + w1) and a1 w + w1.
    struct Section {
        double a1 = 0, a2 = 0, low = 0;
    };

    int32_t limitCount = 0;
    int32_t sectionCount = 1;  // in series, at each limit
    bool isFirstOrder = false;
    Section limits[RCrossover::maximalLimitCount][maximalSectionCount];
};

// One frame of two channels, such as left and right.
using RStereoFrame = double __attribute__((vector_size(16)));

// The filter memory of two channels. Each section has one for the first pass of its low-pass, one for the
// second pass, and one for the all-pass of each band above the limit.
struct RCrossoverMemory {
    using Section = RBiquadMemory<RStereoFrame>[8];
    Section limits[RCrossover::maximalLimitCount][RCrossoverFilters::maximalSectionCount];
};

// One frame of two channels. Before RSplitBands, the first element holds the input. Afterwards, the elements
// hold the bands, the highest first.
struct RBandsFrame {
    RStereoFrame bands[RCrossover::maximalBandCount];
};

void RSplitBands(const RCrossoverFilters& filters, RCrossoverMemory& memory, RBandsFrame* frames,
                 int32_t count);
