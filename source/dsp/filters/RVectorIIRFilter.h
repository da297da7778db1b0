#pragma once

#include <cmath>

#include "dsp/filters/RFilter.h"

// GCC warns that passing wide vectors to functions differs between instruction sets. This doesn't matter
// here, even for kernel files, because all functions are inlined.
#pragma GCC diagnostic ignored "-Wpsabi"

// The memory of a filter in direct form II: its inner signal w, one to three frames ago. Filtering needs the
// last two, changing to another design all three.
template <class Frame>
struct RBiquadMemory {
    Frame w1{}, w2{}, w3{};
};

// Converts the memory of a filter from one design to another.
//
// The inner signal is only valid for one design. In an analog filter, however, two capacitors keep their
// charge when someone turns the knobs, so no change can add energy. The digital section corresponds to an
// analog one whose capacitors hold, with L = 1 + a1 + a2 and H = 1 - a1 + a2,
//
//     low  = L (w1 + w2) / 2             minus  g band,  which is  L (w1 - w3) / 4
//     band = sqrt(L H) (w1 - w2) / 2     minus  g high,  which is  sqrt(L H) (w1 - 2 w2 + w3) / 4
//
// The subtracted part is already flowing into the capacitors, half a frame ahead. Glides are smoothest if it
// isn't subtracted. But near half the sample rate, g = sqrt(L / H) = tan(pi cutoff / sample rate) makes it
// many times larger than their charge. So if g falls to less than half, it is subtracted, except for twice
// the amount that the new g gives.
class RBiquadMemoryConverter {
public:
    struct Poles {
        double a1, a2;
    };

    [[gnu::always_inline]] RBiquadMemoryConverter(const Poles& from, const Poles& to) {
        const double low = GetLow(from), high = GetHigh(from);
        const double nextLow = GetLow(to), nextHigh = GetHigh(to);
        const double gRatio = std::sqrt((nextLow * high) / (nextHigh * low));  // new g / old g
        sumFactor = 0.5 * low / nextLow;
        differenceFactor = sumFactor * gRatio;
        excess = gRatio < 0.5 ? 0.5 - gRatio : 0;
    }

    template <class Frame>
    [[gnu::always_inline]] void Apply(RBiquadMemory<Frame>& memory) const {
        const auto [w1, w2, w3] = memory;
        Frame sum = w1 + w2, difference = w1 - w2;
        if (excess > 0) {
            sum -= excess * (w1 - w3);
            difference -= excess * (w1 - 2 * w2 + w3);
        }
        memory.w1 = sumFactor * sum + differenceFactor * difference;
        memory.w2 = sumFactor * sum - differenceFactor * difference;
        memory.w3 = memory.w1;  // so another move before the next frame has nothing to subtract from `sum`
    }

private:
    [[gnu::always_inline]] static double GetLow(const Poles& poles) { return 1 + poles.a1 + poles.a2; }
    [[gnu::always_inline]] static double GetHigh(const Poles& poles) { return 1 - poles.a1 + poles.a2; }

    double sumFactor, differenceFactor, excess;
};

// A filter with its memory, for one channel or for several in a vector. It runs any RAudioFilters::Filter.
// The design may jump while audio is running, without a thump.
//
//     RVectorIIRFilter<double> lowPass;            // of one channel; begins with silence
//     lowPass.SetDesign(design);                   // before each block
//     RVectorIIRFilter<double> running = lowPass;  // in a loop, a copy stays in registers
//     for (float& sample : block)
//         sample = static_cast<float>(running.Tick(sample));
//     lowPass = running;
//
// Each frame depends on the previous one. So several channels in a vector take little longer than one, and so
// do several filters in series in one loop. For four channels, kernel files have a frame type in
// vector/dispatch/FourDoubles.h. Convert float samples to double before filtering, because filters for low
// frequencies need the precision.
template <class Frame>
class RVectorIIRFilter {
public:
    RVectorIIRFilter() = default;
    // For combining filters of single channels into a vector, and for separating them again.
    [[gnu::always_inline]] RVectorIIRFilter(const RAudioFilters::Filter& initialDesign,
                                            const RBiquadMemory<Frame>& initialMemory)
        : design(initialDesign), memory(initialMemory) {}
    [[gnu::always_inline]] const RAudioFilters::Filter& GetDesign() const { return design; }
    [[gnu::always_inline]] RBiquadMemory<Frame>& GetMemory() { return memory; }

    // Does nothing if the design has not changed.
    [[gnu::always_inline]] void SetDesign(const RAudioFilters::Filter& next) {
        if (next == design) return;
        RBiquadMemoryConverter({-design.negA1, -design.negA2}, {-next.negA1, -next.negA2}).Apply(memory);
        design = next;
    }

    [[gnu::always_inline]] Frame Tick(Frame x) {
        // In this order, only two operations lie between one frame and the next.
        const Frame w = (x + design.negA2 * memory.w2) + design.negA1 * memory.w1;
        const Frame y = design.b0 * w + (design.b1 * memory.w1 + design.b2 * memory.w2);
        memory = {w, memory.w1, memory.w2};
        return y;
    }

    // Clears the filter memory.
    [[gnu::always_inline]] void Reset() { memory = {}; }

private:
    RAudioFilters::Filter design;
    RBiquadMemory<Frame> memory;
};
