#pragma once

#include <array>

// A character set with one byte per character, whose lower half is ASCII.
struct RCodePage {
    std::array<const char*, 6> names;     // the first one is the codec's name; unused ones are null
    std::array<char16_t, 128> upperHalf;  // the characters for 0x80 to 0xFF; U+FFFD: undefined
};

extern const std::array<RCodePage, 28> RCodePages;
