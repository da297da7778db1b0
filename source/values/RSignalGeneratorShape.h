#pragma once

#include <cstdint>

#include "values/REnumNames.h"

// The shapes between which a signal generator can morph. Hosts automate the position from the first shape to
// the last. Don't add a shape: all positions in old songs would then mean other shapes.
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
