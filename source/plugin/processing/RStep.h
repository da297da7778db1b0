#pragma once

#include <cstdint>

// Automation changes the sound in steps of this many frames. (Modulators have steps of their own, whose
// length the user sets.) The positions of the steps don't depend on the length of the host's blocks, so the
// output doesn't either, to the last bit.
constexpr int32_t RStepFrames = 32;
