#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "dsp/RFilter.h"

// Runs sound through a filter, block by block, in double precision, and remembers what the next block needs:
//
//     RAudioFilters::Filter design;
//     design.Design(RAudioFilters::FilterType::LowPass, 0, frequency, sampleRate, q);
//     filter.FilterBlock(design, src, dst, count);
//
// The design may change between two blocks; the sound goes on without a click. Float and double sound don't
// mix: the filter remembers them apart.
class RVectorIIRFilter {
public:
    // `dst` may be `src`. Float sound leaves with a DenormalGuard; to double sound, which has more room
    // below, the caller adds one before its first filter.
    void FilterBlock(const RAudioFilters::Filter& design, const float* src, float* dst,
                     int32_t count) noexcept;
    void FilterBlock(const RAudioFilters::Filter& design, const double* src, double* dst,
                     int32_t count) noexcept;

    // Forgets the sound.
    void Release() noexcept { floatDelay = doubleDelay = {}; }

private:
    template <size_t size>
    struct alignas(16) Numbers : std::array<double, size> {};

    template <class State>
    State MakeState(const RAudioFilters::Filter& design, Numbers<2>& delay) noexcept;

    // The arrays of the vector library's state for one section.
    Numbers<5> taps{};
    Numbers<20> blockMatrix{};
    Numbers<2> floatDelay{};
    Numbers<2> doubleDelay{};
};
