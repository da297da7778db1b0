#pragma once

#include <algorithm>

#include "values/REnumNames.h"
#include "values/RStoreContext.h"

// How a modulation moves its parameter: around the set value, over the whole range, only up or down, or
// between the set value and a second one.
enum class RRangeMode : int32_t { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
template <>
inline constexpr REnumTable<RRangeMode::Interval> REnumNames<RRangeMode>{
    {"Up and down", "Full range", "Up only", "Down only", "Interval"}};

// Settings contain the mode as a number. Its name there is from versions with only two modes.
inline void RStoreRangeMode(const RStoreContext& context, RAtomicValue<RRangeMode>& mode,
                            RRangeMode fallback) {
    auto number = static_cast<int32_t>(context.saving ? mode.Get() : fallback);
    context.Store("FullRange", number);
    if (!context.saving) mode = static_cast<RRangeMode>(std::clamp(number, 0, REnumCount<RRangeMode> - 1));
}

// Maps a source from -1 to 1 to a target from 0 to 1. The other values range from 0 to 1, too. `value` is the
// middle of the range, or one of its ends, depending on the mode.
struct RRange {
    double Map(double source) const noexcept {
        const double fraction = (source + 1) / 2;
        switch (mode) {
            case RRangeMode::UpAndDown:
                return value + source * std::min({width / 2, value, 1 - value});
            case RRangeMode::FullRange:  // shifted to stay within the limits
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
    double maxValue;  // for Interval
    double width;     // for all other modes
};
