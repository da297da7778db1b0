#pragma once

#include "values/RRounding.h"
#include "values/RValue.h"

// Which of a value's choices it has. A number may lie between them: then the nearest one.
inline int32_t RGetNearestChoice(const RValue& value) {
    return RNarrow<int32_t>(RRoundHalfUp(value.GetRelative() * (double(value.GetCount()) - 1)));
}
