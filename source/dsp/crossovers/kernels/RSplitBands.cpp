#include "dsp/crossovers/RSplitBands.h"

#include "vector/dispatch/FourDoubles.h"

namespace RVEC_VARIANT {
namespace {

using Section = RCrossoverFilters::Section;
using Memory = RBiquadMemory<TwoDoubles>;

// The feed-forward coefficients of a filter. Its output is b0 w + b1 w1 + b2 w2.
struct Zeros {
    FourDoubles b0, b1, b2;
};

// Applies a section to two signals at once, which takes no longer than one.
struct TwoFilters {
    explicit TwoFilters(const Memory* memory)
        : w1(SideBySide(memory[0].w1, memory[1].w1)),
          w2(SideBySide(memory[0].w2, memory[1].w2)),
          w3(SideBySide(memory[0].w3, memory[1].w3)) {}

    void Store(Memory* memory) const {
        memory[0] = {First(w1), First(w2), First(w3)};
        memory[1] = {Second(w1), Second(w2), Second(w3)};
    }

    template <int32_t order>
    [[gnu::always_inline]] FourDoubles Tick(FourDoubles x, double a1, double a2, const Zeros& zeros) {
        // The next frame depends on w. In this order, only two operations lie between w1 and w.
        const FourDoubles w = (order == 1 ? x : x - a2 * w2) - a1 * w1;
        const FourDoubles past = order == 1 ? zeros.b1 * w1 : zeros.b1 * w1 + zeros.b2 * w2;
        w3 = w2;
        w2 = w1;
        w1 = w;
        return zeros.b0 * w + past;
    }

    FourDoubles w1, w2, w3;
};

FourDoubles All(double x) {
    return SideBySide(TwoDoubles{x, x}, TwoDoubles{x, x});
}

// Splits the remaining sound, which is stored after the `done` finished bands, into one more band and a new
// remainder. Before the last section, that band is only the old remainder after the all-pass.
template <int32_t order, int32_t done>
void SplitAtSection(const Section& section, Memory* memory, RBandsFrame* frames, int32_t count, bool isFirst,
                    bool isLast) {
    const int32_t rest = isFirst ? done : done + 1;
    const double a1 = section.a1, a2 = section.a2;
    const FourDoubles one = All(1), gain = All(section.low);
    const Zeros lowPass = order == 1 ? Zeros{gain, gain, {}} : Zeros{gain, 2 * gain, gain};
    const Zeros allPass = order == 1 ? Zeros{All(a1), one, {}} : Zeros{All(a2), All(a1), one};
    const Zeros both{SideBySide(First(lowPass.b0), First(allPass.b0)),
                     SideBySide(First(lowPass.b1), First(allPass.b1)),
                     SideBySide(First(lowPass.b2), First(allPass.b2))};
    // These stay in registers. A fifth pair would not fit.
    TwoFilters once(memory), again(memory + 2), third(memory + 4), fourth(memory + 6);

    for (RBandsFrame* frame = frames; frame < frames + count; ++frame) {
        TwoDoubles* const bands = frame->bands;
        // Both passes of the low-pass, each computed together with an all-pass: that of the old remainder,
        // then that of the next higher band.
        const FourDoubles lowAndBand = once.Tick<order>(SideBySide(bands[rest], bands[done]), a1, a2, both);
        TwoDoubles next{};
        if constexpr (done > 0) next = bands[done - 1];
        const FourDoubles restAndNext = again.Tick<order>(SideBySide(First(lowAndBand), next), a1, a2, both);
        bands[done + 1] = First(restAndNext);
        bands[done] = isLast ? Second(lowAndBand) - First(restAndNext) : Second(lowAndBand);
        if constexpr (done > 0) bands[done - 1] = Second(restAndNext);

        // The all-pass for the other higher bands.
        if constexpr (done >= 2) {
            const TwoDoubles second = done > 2 ? bands[1] : TwoDoubles{};
            const FourDoubles highest = third.Tick<order>(SideBySide(bands[0], second), a1, a2, allPass);
            bands[0] = First(highest);
            if constexpr (done > 2) bands[1] = Second(highest);
        }
        if constexpr (done == 4)
            bands[2] = First(fourth.Tick<order>(SideBySide(bands[2], TwoDoubles{}), a1, a2, allPass));
    }
    once.Store(memory);
    again.Store(memory + 2);
    if constexpr (done >= 2) third.Store(memory + 4);
    if constexpr (done == 4) fourth.Store(memory + 6);
}

template <int32_t order>
void Split(const RCrossoverFilters& filters, RCrossoverMemory& memory, RBandsFrame* frames, int32_t count) {
    static constexpr decltype(&SplitAtSection<order, 0>) splits[] = {
        SplitAtSection<order, 0>, SplitAtSection<order, 1>, SplitAtSection<order, 2>,
        SplitAtSection<order, 3>, SplitAtSection<order, 4>};
    const int32_t last = filters.sectionCount - 1;
    for (int32_t done = 0; done < filters.limitCount; ++done) {
        const int32_t limit = filters.limitCount - 1 - done;
        for (int32_t i = 0; i <= last; ++i)
            splits[done](filters.limits[limit][i], memory.limits[limit][i], frames, count, i == 0, i == last);
    }
}

}  // namespace

void RSplitBands(const RCrossoverFilters& filters, RCrossoverMemory& memory, RBandsFrame* frames,
                 int32_t count) {
    (filters.isFirstOrder ? Split<1> : Split<2>)(filters, memory, frames, count);
}

}  // namespace RVEC_VARIANT
