#pragma once

#include <emmintrin.h>

#include <cstdint>
#include <optional>

#include "dsp/filters/RFilter.h"

// The band-pass of the delay, on the way in or in a feedback loop. It works on two channels at once: each
// step of a recursive filter waits for the one before, and the second channel fits into the waiting time.
class RBandPass {
public:
    struct Design {
        bool operator==(const Design&) const = default;

        std::optional<RAudioFilters::Filter> highPass;
        std::optional<RAudioFilters::Filter> lowPass;
        // In a loop, what a filter gives needs a limit, so that it cannot grow for ever.
        bool isInLoop = false;
    };

    // In place. For a single channel, `first` and `second` are the same.
    void Process(const Design& design, float* first, float* second, int32_t count) noexcept;

    void Reset() noexcept { *this = {}; }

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
