#pragma once

#include <array>

// A character set of one byte for each character, whose lower half is ASCII.
struct RCodePage {
    std::array<const char*, 6> names;     // the first is the codec's own; unused ones are null
    std::array<char16_t, 128> upperHalf;  // the characters of 0x80 to 0xFF; U+FFFD: none
};

extern const std::array<RCodePage, 28> RCodePages;
