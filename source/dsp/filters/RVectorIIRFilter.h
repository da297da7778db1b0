#pragma once

#include <cmath>

#include "dsp/filters/RFilter.h"

// How wide vectors are passed to a function differs between processors. Here all functions are inlined, and
// kernel files may use them too.
#pragma GCC diagnostic ignored "-Wpsabi"

// What a filter in direct form II remembers: its inner signal w, one to three frames ago. To go on it needs
// two of them, to move to another design all three.
template <class Frame>
struct RBiquadMemory {
    Frame w1{}, w2{}, w3{};
};

// Takes what a filter remembers from one design to another.
//
// The inner signal fits one design only. But an analog filter has two capacitors, which stay as full as they
// are when someone turns its knobs: no move can add energy. In the section that copies it they are, with
// L = 1 + a1 + a2 and H = 1 - a1 + a2,
//
//     low  = L (w1 + w2) / 2             less  g band,  which is  L (w1 - w3) / 4
//     band = sqrt(L H) (w1 - w2) / 2     less  g high,  which is  sqrt(L H) (w1 - 2 w2 + w3) / 4
//
// What is taken off is on its way into them already, half a frame ahead. Glides are smoothest when it stays
// in. But near half the sample rate g = sqrt(L / H), which is tan(pi cutoff / sample rate), makes it many
// times what they hold. So when g falls to less than half, only twice as much stays in as the new g would
// send.
class RBiquadMove {
public:
    struct Poles {
        double a1, a2;
    };

    [[gnu::always_inline]] RBiquadMove(const Poles& from, const Poles& to) {
        const double low = GetLow(from), high = GetHigh(from);
        const double nextLow = GetLow(to), nextHigh = GetHigh(to);
        const double gRatio = std::sqrt((nextLow * high) / (nextHigh * low));  // of the new one to the old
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
        memory.w3 = memory.w1;  // another move before the next frame will find nothing on its way
    }

private:
    [[gnu::always_inline]] static double GetLow(const Poles& poles) { return 1 + poles.a1 + poles.a2; }
    [[gnu::always_inline]] static double GetHigh(const Poles& poles) { return 1 - poles.a1 + poles.a2; }

    double sumFactor, differenceFactor, excess;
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
        RBiquadMove({-design.negA1, -design.negA2}, {-next.negA1, -next.negA2}).Apply(memory);
        design = next;
    }

    [[gnu::always_inline]] Frame Tick(Frame x) {
        // In this order, only two operations lead from one frame to the next.
        const Frame w = (x + design.negA2 * memory.w2) + design.negA1 * memory.w1;
        const Frame y = design.b0 * w + (design.b1 * memory.w1 + design.b2 * memory.w2);
        memory = {w, memory.w1, memory.w2};
        return y;
    }

    // Forgets the sound.
    [[gnu::always_inline]] void Reset() { memory = {}; }

private:
    RAudioFilters::Filter design;
    RBiquadMemory<Frame> memory;
};
