#pragma once

#include "foundation/RThread.h"
#include "values/REnumNames.h"

template <>
inline constexpr REnumTable<RThread::Priority::Critical> REnumNames<RThread::Priority>{
    RThread::priorityNames};
