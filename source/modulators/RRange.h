#pragma once

#include <algorithm>

#include "values/RAudioEnums.h"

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
