#pragma once

#include <random>
#include <string>

#include "platform/RDisk.h"

// Returns a path for a file that no other test uses, not even the same test in another checkout.
inline std::u16string MakeTemporaryPath() {
    const std::string name = "/Varnelle test " + std::to_string(std::random_device()());
    return *RDisk::GetFolder(RSystemFolder::Temp) + std::u16string(name.begin(), name.end());
}
