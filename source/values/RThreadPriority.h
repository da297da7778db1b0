#pragma once

#include "foundation/threads/RThread.h"
#include "values/REnumNames.h"

// The names of thread priorities. They are defined here because the thread classes don't know this folder.
template <>
inline constexpr REnumTable<RThread::Priority::Critical> REnumNames<RThread::Priority>{
    {"Idle", "Lowest", "Low", "Normal", "High", "Highest", "Critical"}};
