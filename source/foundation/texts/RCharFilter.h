#pragma once

#include <cstdint>

// Which characters a text edit accepts, and which groups of keys an on-screen keyboard offers for it.
// A filter is one of the static ones below; an edit refers to it.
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
    static const RCharFilter LettersFilter;      // A to Z in either case; accented letters nowhere
    static const RCharFilter AlphaFilter;        // letters, digits, blank, '-' and '.'
    static const RCharFilter AlphaStrictFilter;  // letters and digits
    static const RCharFilter IntegerHexaFilter;
    static const RCharFilter IntegerFilter;  // digits and '-'
    static const RCharFilter FloatFilter;    // digits, '-' and '.'

private:
    uint8_t keyGroups;
    bool (*test)(char16_t);
};
