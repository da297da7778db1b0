#pragma once

#include <array>
#include <cstdint>

struct RCharBase {
    char16_t character;
    char16_t base;
};

// Every letter with accents and the plain letter below them, sorted: é stands for e.
extern const std::array<RCharBase, 988> RCharBaseTable;

// The plain letter of an accented one; any other character comes back as it is.
char16_t RFoldAccent(char16_t character) noexcept;
