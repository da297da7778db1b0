#include "foundation/texts/RCharFilter.h"

#include "foundation/texts/RCharacters.h"

namespace {

constexpr bool IsHexadecimal(char16_t c) {
    return RIsDigit(c) || (c >= u'A' && c <= u'F') || (c >= u'a' && c <= u'f');
}

}  // namespace

constinit const RCharFilter RCharFilter::AllFilter(Letters | Digits | Punctuation | Symbols,
                                                   [](char16_t) { return true; });
constinit const RCharFilter RCharFilter::LettersFilter(Letters, RIsLetter);
constinit const RCharFilter RCharFilter::AlphaFilter(Letters | Digits | Punctuation, [](char16_t c) {
    return RIsLetter(c) || RIsDigit(c) || c == u' ' || c == u'-' || c == u'.';
});
constinit const RCharFilter RCharFilter::AlphaStrictFilter(Letters | Digits, [](char16_t c) {
    return RIsLetter(c) || RIsDigit(c);
});
constinit const RCharFilter RCharFilter::IntegerHexaFilter(Digits | HexadecimalLetters, IsHexadecimal);
constinit const RCharFilter RCharFilter::IntegerFilter(Digits,
                                                       [](char16_t c) { return RIsDigit(c) || c == u'-'; });
constinit const RCharFilter RCharFilter::FloatFilter(Digits | Punctuation, [](char16_t c) {
    return RIsDigit(c) || c == u'-' || c == u'.';
});
