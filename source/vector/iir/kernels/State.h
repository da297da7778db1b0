#pragma once
#include <type_traits>

#include "vector/dispatch/Variant.h"
#include "vector/iir/RIirState.h"

namespace RVEC_VARIANT {

template <class Sample, class Tap>
inline constexpr uint32_t orderTag = RIirTagOrderFloatInDouble;
template <>
inline constexpr uint32_t orderTag<double, double> = RIirTagOrderDouble;
template <>
inline constexpr uint32_t orderTag<float, float> = RIirTagOrderFloat;

template <class Sample, class Tap>
inline constexpr uint32_t biquadTag = RIirTagBiquadFloatInDouble;
template <>
inline constexpr uint32_t biquadTag<double, double> = RIirTagBiquadDouble;
template <>
inline constexpr uint32_t biquadTag<float, float> = RIirTagBiquadFloat;

template <class Sample, class Tap>
bool HasValidTag(const RIirState<Sample, Tap>& state) {
    return state.tag == orderTag<Sample, Tap> || state.tag == biquadTag<Sample, Tap> ||
           (std::is_same_v<Sample, float> && std::is_same_v<Tap, float> &&
            state.tag == RIirTagBiquadDf1Float);
}

// Only the variant that created a state can use it: in others, its arrays may be missing or differ.
template <class Sample, class Tap>
bool IsUsable(const RIirState<Sample, Tap>& state) {
    return HasValidTag(state) && state.variant == variant;
}

}  // namespace RVEC_VARIANT
