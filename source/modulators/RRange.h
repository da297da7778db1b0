#pragma once

#include <algorithm>

#include "values/REnumNames.h"
#include "values/RLiveValue.h"

// How a modulation moves its parameter: about the set value, over the whole range, only upward or downward,
// or between the set value and a second one.
enum class RRangeMode : int32_t { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
template <>
inline constexpr REnumTable<RRangeMode::Interval> REnumNames<RRangeMode>{
    {"Up and down", "Full range", "Up only", "Down only", "Interval"}};

// Settings hold its number, under the name of the time when there were only two.
inline void RStoreRangeMode(const RStoreContext& context, RLiveValue<RRangeMode>& mode, RRangeMode fallback) {
    auto number = static_cast<int32_t>(context.saving ? mode.Get() : fallback);
    context.Store("FullRange", number);
    if (!context.saving) mode = static_cast<RRangeMode>(std::clamp(number, 0, REnumCount<RRangeMode> - 1));
}

// Where a source takes its target. The source goes from -1 to 1, all else from 0 to 1. The value is in the
// middle of the way, or at the end that the mode says.
struct RRange {
    double Map(double source) const noexcept {
        const double fraction = (source + 1) / 2;
        switch (mode) {
            case RRangeMode::UpAndDown:
                return value + source * std::min({width / 2, value, 1 - value});
            case RRangeMode::FullRange:  // moved as far as it needs to be within the limits
                return std::max(width / 2, std::min(value, 1 - width / 2)) + source * width / 2;
            case RRangeMode::UpOnly:
                return value + fraction * std::min(width, 1 - value);
            case RRangeMode::DownOnly:
                return value - fraction * std::min(width, value);
            case RRangeMode::Interval:
                return value + fraction * (maxValue - value);
        }
        return value;
    }

    RRangeMode mode;
    double value;
    double maxValue;  // of an interval
    double width;     // of all others
};
