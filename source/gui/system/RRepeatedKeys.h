#pragma once

#include "gui/system/RSystemEvent.h"

// Remembers keys that a host has passed on and that were used. With some hosts, the system sends them again a
// moment later, and then they must be ignored. Call these on a GUI thread, inside an RWindowsCall.
class RRepeatedKeys {
public:
    static void Note(const RSystemEvent& key);
    static bool IsRepeated(const RSystemEvent& key);  // true once for each noted key
    static void Forget();
};
