#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "dsp/filters/RVectorIIRFilter.h"

// Processes one channel through filters in series, in double precision throughout. Their designs must be set
// already. `dst` may be `src`.
void RFilterInSeries(std::span<RVectorIIRFilter<double>* const> filters, const float* src, float* dst,
                     int32_t count);

// A design of up to `capacity` filter stages in series. All channels can share it, each with its own
// `Filters`.
template <size_t capacity>
struct RBiquadCascade {
    struct Filters {
        std::array<RVectorIIRFilter<double>, capacity> filters;
        int32_t usedCount = 0;
    };

    // `dst` may be `src`. Without stages, the sound is only copied.
    void Process(Filters& channel, const float* src, float* dst, int32_t count) const {
        // Clear unused filters, because their memory would be outdated when they are needed again.
        for (int32_t i = stageCount; i < channel.usedCount; ++i)
            channel.filters[i].Reset();
        channel.usedCount = stageCount;

        std::array<RVectorIIRFilter<double>*, capacity> chain;
        for (int32_t i = 0; i < stageCount; ++i) {
            chain[i] = &channel.filters[i];
            chain[i]->SetDesign(stages[i]);
        }
        RFilterInSeries(std::span(chain).first(static_cast<size_t>(stageCount)), src, dst, count);
    }

    std::array<RAudioFilters::Filter, capacity> stages;
    int32_t stageCount = capacity;
};
