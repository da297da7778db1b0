#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "dsp/RFilter.h"
#include "dsp/RVectorIIRFilter.h"

// A filter made of up to `capacity` sections in a row. One design serves many channels, each with `Filters`
// of its own.
template <int32_t capacity>
struct RBiquadCascade {
    struct Filters : std::array<RVectorIIRFilter, capacity> {
        // Says how many filters a block passes. The others forget their sound: it would be old when they are
        // needed again.
        void Use(int32_t count) noexcept {
            if (count < usedCount)
                std::for_each(this->begin() + count, this->end(), [](auto& filter) { filter.Release(); });
            usedCount = count;
        }

        int32_t usedCount = 0;
    };

    // `dst` may be `src`. Without stages nothing is written.
    template <class Sample>
    void Process(Filters& filters, const Sample* src, Sample* dst, int32_t count) const noexcept {
        filters.Use(stageCount);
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
