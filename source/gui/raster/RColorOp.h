#pragma once

#include <cstdint>

#include "values/REnumNames.h"

// What drawing does with the colour that is there.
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
