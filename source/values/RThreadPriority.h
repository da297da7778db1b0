#pragma once

#include "foundation/threads/RThread.h"
#include "values/REnumNames.h"

// Threads know nothing of files, so the names of their priorities stand here.
template <>
inline constexpr REnumTable<RThread::Priority::Critical> REnumNames<RThread::Priority>{
    {"Idle", "Lowest", "Low", "Normal", "High", "Highest", "Critical"}};
