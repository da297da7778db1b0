#pragma once

#include <cstddef>
#include <cstdint>

// The position in the host's song at the start of a block. Values below 0 are unknown.
struct RHostTime {
    double tempo = -1;     // quarter notes per minute
    double position = -1;  // in quarter notes
    double barStart = -1;  // likewise
    int32_t signatureNumerator = -1;
    int32_t signatureDenominator = -1;
};

// Hosts pass this struct to effects, so its layout is fixed.
static_assert(offsetof(RHostTime, tempo) == 0 && sizeof(RHostTime) == 32);
