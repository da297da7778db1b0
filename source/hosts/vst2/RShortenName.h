#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"

namespace Vst2 {

// The name of a parameter where the host has little room. What comes first is shortened, and the end stays:
// that tells parameters apart. "Band 1 - Synchronization 1 - Length" becomes "B1 Sync 1 - Length".
RString RShortenName(RString name, int32_t maximalLength);

}  // namespace Vst2
