#pragma once

#include <cmath>

#include "dsp/filters/RFilter.h"

// How wide vectors are passed to a function differs between processors. Here all functions are inlined, and
// kernel files may use them too.
#pragma GCC diagnostic ignored "-Wpsabi"

// What a filter in direct form II remembers: its inner signal w, one and two frames ago.
template <class Frame>
struct RBiquadMemory {
    // With w = x - a1 w1 - a2 w2, these two frames fit one design only. But the capacitors of the analog
    // filter that it copies would hold
    //
    //     low  = (1 + a1 + a2) (w1 + w2) / 2
    //     band = sqrt((1 + a1 + a2) (1 - a1 + a2)) (w1 - w2) / 2
    //
    // and these stay what they are when someone turns its knobs: no move can add energy. So for a new design
    // the sum and the difference are scaled, each by its old factor over its new one.
    [[gnu::always_inline]] void Rescale(double low, double band) {
        const Frame sum = (w1 + w2) * low;
        const Frame difference = (w1 - w2) * band;
        w1 = (sum + difference) * 0.5;
        w2 = (sum - difference) * 0.5;
    }

    Frame w1{}, w2{};
};

// A filter at work, for one channel or for several side by side. It runs any RAudioFilters::Filter, and the
// design may jump while sound runs: nothing thumps.
//
//     RVectorIIRFilter<double> lowPass;            // of one channel; begins with silence
//     lowPass.SetDesign(design);                   // before each block
//     RVectorIIRFilter<double> running = lowPass;  // in a loop, a copy stays in registers
//     for (float& sample : block)
//         sample = static_cast<float>(running.Tick(sample));
//     lowPass = running;
//
// Each frame waits for the one before. So several channels side by side take little longer than one, and so
// do several filters in series in one loop. For four channels, kernel files have a frame in
// vector/dispatch/FourDoubles.h. Sound that is float gets wider on its way in, as filters for deep
// frequencies need the digits.
template <class Frame>
class RVectorIIRFilter {
public:
    RVectorIIRFilter() = default;
    // To run filters of single channels side by side, and to part them again.
    [[gnu::always_inline]] RVectorIIRFilter(const RAudioFilters::Filter& theDesign,
                                            const RBiquadMemory<Frame>& theMemory)
        : design(theDesign), memory(theMemory) {}
    [[gnu::always_inline]] const RAudioFilters::Filter& GetDesign() const { return design; }
    [[gnu::always_inline]] RBiquadMemory<Frame>& GetMemory() { return memory; }

    // Does nothing if the design has not changed.
    [[gnu::always_inline]] void SetDesign(const RAudioFilters::Filter& next) {
        if (next == design) return;
        const double low = GetGainAt0(design) / GetGainAt0(next);
        const double high = GetGainAtTop(design) / GetGainAtTop(next);
        memory.Rescale(low, std::sqrt(low * high));
        design = next;
    }

    [[gnu::always_inline]] Frame Tick(Frame x) {
        // In this order, only two operations lead from one frame to the next.
        const Frame w = (x + design.negA2 * memory.w2) + design.negA1 * memory.w1;
        const Frame y = design.b0 * w + (design.b1 * memory.w1 + design.b2 * memory.w2);
        memory = {w, memory.w1};
        return y;
    }

    // Forgets the sound.
    [[gnu::always_inline]] void Reset() { memory = {}; }

private:
    // Of 1 + a1 / z + a2 / z^2, at 0 Hz and at half the sample rate.
    [[gnu::always_inline]] static double GetGainAt0(const RAudioFilters::Filter& filter) {
        return 1 - filter.negA1 - filter.negA2;
    }
    [[gnu::always_inline]] static double GetGainAtTop(const RAudioFilters::Filter& filter) {
        return 1 + filter.negA1 - filter.negA2;
    }

    RAudioFilters::Filter design;
    RBiquadMemory<Frame> memory;
};
