#include "effect/RBandPass.h"

#include <cstddef>
#include <limits>

namespace {

// Two numbers that are computed together.
using Pair = __m128d;

constexpr double loopLimit = 10;
constexpr double noLimit = std::numeric_limits<double>::max();

}  // namespace

// A biquad in transposed direct form II.
struct RBandPass::Section {
    Section(const RAudioFilters::Filter& design, const Memory& memory, bool isInLoop)
        : b0(_mm_set1_pd(design.b0)),
          b1(_mm_set1_pd(design.b1)),
          b2(_mm_set1_pd(design.b2)),
          negA1(_mm_set1_pd(design.negA1)),
          negA2(_mm_set1_pd(design.negA2)),
          limit(_mm_set1_pd(isInLoop ? loopLimit : noLimit)),
          state(memory) {}

    Pair Tick(Pair x) noexcept {
        const Pair y = _mm_max_pd(_mm_min_pd(b0 * x + state.next, limit), -limit);
        state.next = b1 * x + state.afterNext + negA1 * y;
        state.afterNext = b2 * x + negA2 * y;
        return y + _mm_set1_pd(RAudioFilters::DenormalGuard);
    }

    Pair b0, b1, b2, negA1, negA2;
    Pair limit;
    Memory state;
};

template <size_t sectionCount>
void RBandPass::Run(Section (&sections)[sectionCount], float* first, float* second, int32_t count) noexcept {
    for (int32_t i = 0; i < count; ++i) {
        Pair sample = _mm_set_pd(second[i], first[i]);
        for (Section& section : sections)
            sample = section.Tick(sample);
        first[i] = static_cast<float>(sample[0]);
        second[i] = static_cast<float>(sample[1]);
    }
}

void RBandPass::Process(const Design& design, float* first, float* second, int32_t count) noexcept {
    const auto& [highPass, lowPass, isInLoop] = design;
    if (highPass && lowPass) {
        Section sections[] = {{*highPass, highPassMemory, isInLoop}, {*lowPass, lowPassMemory, isInLoop}};
        Run(sections, first, second, count);
        highPassMemory = sections[0].state;
        lowPassMemory = sections[1].state;
    } else if (highPass || lowPass) {
        Memory& memory = highPass ? highPassMemory : lowPassMemory;
        Section sections[] = {{highPass ? *highPass : *lowPass, memory, isInLoop}};
        Run(sections, first, second, count);
        memory = sections[0].state;
    }
    // What a filter remembers is old when it is needed again.
    if (!highPass) highPassMemory = {};
    if (!lowPass) lowPassMemory = {};
}
