#pragma once

#include <random>
#include <string>

#include "platform/RDisk.h"

// Of a file that no other test has, not even the same one of another checkout.
inline std::u16string MakeTemporaryPath() {
    const std::string name = "/Varnelle test " + std::to_string(std::random_device()());
    return *RDisk::GetFolder(RSystemFolder::Temp) + std::u16string(name.begin(), name.end());
}
