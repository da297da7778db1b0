#pragma once

#include <array>

#include "foundation/texts/RString.h"

// Defines for RString::Substitute which of the first 256 characters are replaced, and by which texts.
struct RCharReplacementTable {
    std::array<bool, 256> replaced{};
    std::array<RString, 256> texts;

    void Set(unsigned char character, const RString& text) {
        replaced[character] = true;
        texts[character] = text;
    }
};
