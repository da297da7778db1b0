#pragma once

#include <cstdint>

// Defines which characters a text edit accepts, and which groups of keys an on-screen keyboard offers for it.
// Use one of the static filters below. Text edits keep a reference to it.
class RCharFilter {
public:
    enum KeyGroup : uint8_t {
        Letters = 1,
        Digits = 2,
        Punctuation = 4,
        HexadecimalLetters = 8,
        Symbols = 16
    };

    constexpr RCharFilter(uint8_t groups, bool (*accepts)(char16_t)) : keyGroups(groups), test(accepts) {}
    RCharFilter(const RCharFilter&) = delete;

    bool Accepts(char16_t character) const { return test(character); }
    uint8_t GetKeyGroups() const noexcept { return keyGroups; }

    static const RCharFilter AllFilter;
    static const RCharFilter LettersFilter;      // A-Z and a-z; only AllFilter accepts accented letters
    static const RCharFilter AlphaFilter;        // letters, digits, blank, '-' and '.'
    static const RCharFilter AlphaStrictFilter;  // letters and digits
    static const RCharFilter IntegerHexaFilter;
    static const RCharFilter IntegerFilter;  // digits and '-'
    static const RCharFilter FloatFilter;    // digits, '-' and '.'

private:
    uint8_t keyGroups;
    bool (*test)(char16_t);
};
