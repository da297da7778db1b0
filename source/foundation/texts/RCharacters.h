#pragma once

// Converts A to Z only, in any locale.
constexpr char16_t RToLower(char16_t character) noexcept {
    return character >= u'A' && character <= u'Z' ? static_cast<char16_t>(character + 32) : character;
}

constexpr bool RIsDigit(char16_t character) noexcept {
    return character >= u'0' && character <= u'9';
}

constexpr bool RIsLetter(char16_t character) noexcept {
    return RToLower(character) >= u'a' && RToLower(character) <= u'z';
}

// Line ends, tabs and all other control characters count as blanks too.
constexpr bool RIsBlank(char16_t character) noexcept {
    return character <= u' ';
}
