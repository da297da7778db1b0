#pragma once

#include "gui/system/RSystemEvent.h"

// Remembers keys that a host has passed on and that were used. With some hosts, the system sends them again a
// moment later, and then they must be ignored. Call these on a GUI thread, while an RGUILock exists.
class RDuplicateKeys {
public:
    static void Note(const RSystemEvent& key);
    static bool IsDuplicate(const RSystemEvent& key);  // true once for each noted key
    static void Forget();
};
