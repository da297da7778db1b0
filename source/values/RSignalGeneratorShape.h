#pragma once

#include <cstdint>

#include "values/REnumNames.h"

// The shapes between which a signal generator glides. Hosts automate the way from the first to the last: with
// one more, all of them would stand elsewhere in old songs.
enum class RSignalGeneratorShape : int32_t {
    Exponential,
    Triangle,
    SinePower8,
    SinePower4,
    SineSquare,
    Sine,
    Harmonics,
    MoreHarmonics,
    Disharmonics,
    SineSquareRoot,
    SineFourthRoot,
    Rectangle,
    Saw,
    FullSaw,
    Noise,
    Mess
};
template <>
inline constexpr REnumTable<RSignalGeneratorShape::Mess> REnumNames<RSignalGeneratorShape>{
    {"Exponential", "Triangle", "Sine power 8", "Sine power 4", "Sine square", "Sine", "Harmonics",
     "More harmonics", "Disharmonics", "Sine square root", "Sine 4-root", "Rectangle", "Saw", "Full saw",
     "Noise", "Mess"}};

inline constexpr int32_t RLastSignalGeneratorShape = REnumCount<RSignalGeneratorShape> - 1;
static_assert(RLastSignalGeneratorShape == 15, "Old songs would sound otherwise: see above.");
