#pragma once

#include <array>
#include <cstdint>

struct RCharBase {
    char16_t character;
    char16_t base;
};

// All accented letters and their base letters (é has the base e), sorted by character.
extern const std::array<RCharBase, 988> RCharBaseTable;

// Returns the base letter of an accented letter, and any other character unchanged.
char16_t RFoldAccent(char16_t character) noexcept;
