#pragma once

#include <algorithm>
#include <cstdint>

// Returns the length of a crossfade in frames. It is 10 ms, because shorter ones are heard as clicks.
inline int32_t RGetFadeLength(double sampleRate) noexcept {
    constexpr double seconds = 0.01;
    return std::max(1, static_cast<int32_t>(seconds * sampleRate));
}
