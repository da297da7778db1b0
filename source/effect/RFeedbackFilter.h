#pragma once

#include <emmintrin.h>

#include <cstdint>

#include "dsp/RFilter.h"

// The band-pass in a feedback loop. It works on two channels at once: each step of a recursive filter waits
// for the one before, and the second channel fits into the waiting time.
class RFeedbackFilter {
public:
    // In place, the high-pass first. A filter without a design is off and keeps its memory. For a single
    // channel, `first` and `second` are the same.
    void Process(const RAudioFilters::Filter* highPass, const RAudioFilters::Filter* lowPass, float* first,
                 float* second, int32_t count) noexcept;

    void Clear() noexcept { *this = {}; }

private:
    struct Memory {
        __m128d next{};
        __m128d afterNext{};
    };
    struct Section;

    template <size_t sectionCount>
    static void Run(Section (&sections)[sectionCount], float* first, float* second, int32_t count) noexcept;

    Memory highPassMemory;
    Memory lowPassMemory;
};
