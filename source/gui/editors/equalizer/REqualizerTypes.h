#pragma once

#include "dsp/filters/RFilter.h"

// What the type of a band leaves to its user.
constexpr bool RHasGain(RFilterType type) noexcept {
    return type <= RFilterType::HighShelf;
}
constexpr bool RHasOrder(RFilterType type) noexcept {
    return type >= RFilterType::LowPass && type <= RFilterType::HighPass6;
}
constexpr bool RHasWidth(RFilterType type) noexcept {
    return type != RFilterType::LowPass6 && type != RFilterType::HighPass6;
}
