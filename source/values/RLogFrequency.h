#pragma once

#include <cmath>

// A log frequency is the log10 of a frequency in Hz, on which octaves are equally wide. Equalizer bands, cut
// filters and the axes of graphs hold one.
inline double RToLogFrequency(double frequency) noexcept {
    return std::log10(frequency);
}
inline double RFromLogFrequency(double logFrequency) noexcept {
    return std::pow(10.0, logFrequency);
}
