#pragma once

#include <cstddef>
#include <cstdint>

// Where the host's song is when a block of sound begins. Numbers below 0 are not known.
struct RHostTime {
    double tempo = -1;     // quarter notes per minute
    double position = -1;  // in quarter notes
    double barStart = -1;  // likewise
    int32_t signatureNumerator = -1;
    int32_t signatureDenominator = -1;
};

// Effects receive it from their hosts.
static_assert(offsetof(RHostTime, tempo) == 0 && sizeof(RHostTime) == 32);
