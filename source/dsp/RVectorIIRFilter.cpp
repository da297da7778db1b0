#include "dsp/RVectorIIRFilter.h"

#include <type_traits>

#include "vector/core/Vectors.h"
#include "vector/dispatch/RVecDispatch.h"
#include "vector/iir/RIirState.h"

template <class State>
State RVectorIIRFilter::MakeState(const RAudioFilters::Filter& design, Numbers<2>& delay) noexcept {
    constexpr bool isDouble = std::is_same_v<State, RIirStateDouble>;
    State state{};
    state.tag = isDouble ? RIirTagBiquadDouble : RIirTagBiquadFloatInDouble;
    state.variant = RVecDispatchIndex;
    state.delayLength = 2;
    state.sectionCount = 1;
    state.taps = taps.data();
    state.delayLine = delay.data();
    state.blockMatrix = blockMatrix.data();

    const auto& [b0, b1, b2, negA1, negA2] = design;
    if (taps != Numbers<5>{b0, b1, b2, -negA1, -negA2}) {
        const double newTaps[] = {b0, b1, b2, 1, -negA1, -negA2};
        if constexpr (isDouble)
            RIirSetTapsDouble(newTaps, &state);
        else
            RIirSetTapsFloatInDouble(newTaps, &state);
    }
    return state;
}

void RVectorIIRFilter::FilterBlock(const RAudioFilters::Filter& design, const float* src, float* dst,
                                   int32_t count) noexcept {
    auto state = MakeState<RIirStateFloatInDouble>(design, floatDelay);
    RIirFilterFloatInDouble(src, dst, count, &state);
    RVecAddConstInPlaceFloat(RAudioFilters::DenormalGuard, dst, count);
}

void RVectorIIRFilter::FilterBlock(const RAudioFilters::Filter& design, const double* src, double* dst,
                                   int32_t count) noexcept {
    auto state = MakeState<RIirStateDouble>(design, doubleDelay);
    RIirFilterDouble(src, dst, count, &state);
}
