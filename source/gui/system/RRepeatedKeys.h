#pragma once

#include "gui/system/RSystemEvent.h"

// Keys that a host has brought, and that were of use. Some hosts let the system bring them as well, a moment
// later, and then they have done their work. For threads with windows, within a call (RWindowsCall).
class RRepeatedKeys {
public:
    static void Note(const RSystemEvent& key);
    static bool IsRepeated(const RSystemEvent& key);  // by the system; true once
    static void Forget();
};
