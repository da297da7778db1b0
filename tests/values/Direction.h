#pragma once

#include <cstdint>

#include "values/REnumNames.h"

// An enumeration with names, like those of many classes in higher folders.
enum class Direction : int32_t { UpAndDown, FullRange, UpOnly, DownOnly, Interval };
template <>
inline constexpr REnumTable<Direction::Interval> REnumNames<Direction>{
    {"Up and down", "Full range", "Up only", "Down only", "Interval"}};
