#pragma once

#include <cstdint>

// What moves the sound does so in steps of so many frames. They lie in the same places whatever the length of
// the host's blocks: so is the sound, to the last bit.
constexpr int32_t RStepFrames = 32;
