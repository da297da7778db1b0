#pragma once

#include <algorithm>
#include <cstdint>

// How long a fade takes, in frames. With less than 10 ms, a change sounds like a click.
inline int32_t RGetFadeLength(double sampleRate) noexcept {
    constexpr double seconds = 0.01;
    return std::max(1, static_cast<int32_t>(seconds * sampleRate));
}
