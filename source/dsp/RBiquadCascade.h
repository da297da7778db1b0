#pragma once

#include <array>
#include <cstdint>

#include "dsp/RFilter.h"
#include "dsp/RVectorIIRFilter.h"

// A filter made of up to `capacity` sections in a row. One design serves many channels, each with `Filters`
// of its own.
template <int32_t capacity>
struct RBiquadCascade {
    using Filters = std::array<RVectorIIRFilter, capacity>;

    // `dst` may be `src`. Without stages nothing is written.
    template <class Sample>
    void Process(Filters& filters, const Sample* src, Sample* dst, int32_t count) const {
        for (size_t i = 0; i < static_cast<size_t>(stageCount); ++i, src = dst)
            filters[i].FilterBlock(stages[i], src, dst, count);
    }

    std::array<RAudioFilters::Filter, capacity> stages;
    int32_t stageCount = capacity;
};

// Lets a detector hear about as the ear does: little of the depths, more of the heights.
RBiquadCascade<4> RDesignSideChainPrefilter(double sampleRate);

// Two all-pass filters whose outputs are a quarter turn apart from 100 Hz up, so that the larger of their
// magnitudes follows the level of a sound without its ripple.
std::array<RBiquadCascade<4>, 2> RDesignAllpassBank(double sampleRate);
