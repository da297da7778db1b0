#pragma once

#include <cstdint>

#include "foundation/texts/RString.h"

namespace Vst2 {

// Shortens the name of a parameter for hosts with little room. It abbreviates or cuts the start and keeps the
// end, which distinguishes parameters. "Band 1 - Synchronization 1 - Length" becomes "B1 Sync 1 - Length".
RString RShortenName(RString name, int32_t maximalLength);

}  // namespace Vst2
