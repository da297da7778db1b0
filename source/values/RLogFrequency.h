#pragma once

#include <cmath>

// A log frequency is log10 of a frequency in Hz, so that all octaves have the same width. Equalizer bands,
// cut filters and the axes of graphs use it.
inline double RToLogFrequency(double frequency) noexcept {
    return std::log10(frequency);
}
inline double RFromLogFrequency(double logFrequency) noexcept {
    return std::pow(10.0, logFrequency);
}
