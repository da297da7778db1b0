#pragma once

#include <cstdint>

#include "values/REnumNames.h"

// How drawing combines a new colour with the colour that is already in the bitmap.
enum class RColorOp : int32_t {
    None,
    Alphablend,
    Modulate,
    Copy,
    Overlay,
    Color,
    Invert,
    Add,
    Subtract,
    Lighten,
    Darken,
    Difference,
    IncContrast,
    DecContrast,
    LightenByContrast,
    DarkenByContrast,
    AddAndOverflow
};
template <>
inline constexpr REnumTable<RColorOp::AddAndOverflow> REnumNames<RColorOp>{
    {"None", "Alphablend", "Modulate", "Copy", "Overlay", "Color", "Invert", "Add", "Subtract", "Lighten",
     "Darken", "Difference", "IncContrast", "DecContrast", "LightenByContrast", "DarkenByContrast",
     "AddAndOverflow"},
    1,
    "RColorOp"};
