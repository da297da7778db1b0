#pragma once

#include <cstdint>
#include <memory>

#include "dsp/RFilter.h"
#include "vector/iir/Iir.h"

// Runs sound through a filter, block by block, in double precision, and remembers what the next block needs:
//
//     RAudioFilters::Filter design;
//     design.Design(RAudioFilters::FilterType::LowPass, 0, frequency, sampleRate, q);
//     filter.FilterBlock(design, src, dst, count);
//
// The design may change between two blocks; the sound goes on without a click. The first block allocates; one
// of no samples does that ahead of time. Float and double sound don't mix: the filter remembers them apart.
class RVectorIIRFilter {
public:
    // `dst` may be `src`. Float sound leaves with a DenormalGuard; to double sound, which has more room
    // below, the caller adds one before its first filter.
    void FilterBlock(const RAudioFilters::Filter& design, const float* src, float* dst, int32_t count);
    void FilterBlock(const RAudioFilters::Filter& design, const double* src, double* dst, int32_t count);

    // Forgets the sound, and gives its memory back.
    void Release() noexcept { *this = {}; }

private:
    struct Free {
        void operator()(RIirStateFloatInDouble* state) const noexcept { RIirFreeFloatInDouble(state); }
        void operator()(RIirStateDouble* state) const noexcept { RIirFreeDouble(state); }
    };
    template <class State>
    struct Memory {
        void SetBiquad(const RAudioFilters::Filter& design);

        std::unique_ptr<State, Free> state;
        RAudioFilters::Filter loaded;  // what the state runs
    };

    Memory<RIirStateFloatInDouble> floatMemory;
    Memory<RIirStateDouble> doubleMemory;
};
