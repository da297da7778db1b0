#pragma once

#include "values/REnumNames.h"

// How the editor shows parameters.
enum class REditorMode : int32_t { Sliders, Knobs, Buttons };
template <>
inline constexpr REnumTable<REditorMode::Buttons> REnumNames<REditorMode>{{"Sliders", "Knobs", "Buttons"}};
