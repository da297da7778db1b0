#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "dsp/filters/RVectorIIRFilter.h"

// Runs the sound of one channel through filters in series, in double precision all the way. They have their
// designs already. `dst` may be `src`.
void RFilterInSeries(std::span<RVectorIIRFilter<double>* const> filters, const float* src, float* dst,
                     int32_t count);

// A filter made of up to `capacity` sections in series. One design serves many channels, each with `Filters`
// of its own.
template <size_t capacity>
struct RBiquadCascade {
    struct Filters {
        std::array<RVectorIIRFilter<double>, capacity> filters;
        int32_t usedCount = 0;
    };

    // `dst` may be `src`. Without stages the sound stays as it is.
    void Process(Filters& channel, const float* src, float* dst, int32_t count) const {
        // Other filters forget their sound: it would be old when they are needed again.
        for (int32_t i = stageCount; i < channel.usedCount; ++i)
            channel.filters[i].Reset();
        channel.usedCount = stageCount;

        std::array<RVectorIIRFilter<double>*, capacity> row;
        for (int32_t i = 0; i < stageCount; ++i) {
            row[i] = &channel.filters[i];
            row[i]->SetDesign(stages[i]);
        }
        RFilterInSeries(std::span(row).first(static_cast<size_t>(stageCount)), src, dst, count);
    }

    std::array<RAudioFilters::Filter, capacity> stages;
    int32_t stageCount = capacity;
};
