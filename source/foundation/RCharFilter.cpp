#include "foundation/RCharFilter.h"

namespace {

constexpr bool IsDigit(char16_t c) {
    return c >= u'0' && c <= u'9';
}
constexpr bool IsHexadecimal(char16_t c) {
    return IsDigit(c) || (c >= u'A' && c <= u'F') || (c >= u'a' && c <= u'f');
}
constexpr bool IsLetter(char16_t c) {
    return (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
}

}  // namespace

constinit const RCharFilter RCharFilter::AllFilter(Letters | Digits | Punctuation | Symbols,
                                                   [](char16_t) { return true; });
constinit const RCharFilter RCharFilter::LettersFilter(Letters, IsLetter);
constinit const RCharFilter RCharFilter::AlphaFilter(Letters | Digits | Punctuation, [](char16_t c) {
    return IsLetter(c) || IsDigit(c) || c == u' ' || c == u'-' || c == u'.';
});
constinit const RCharFilter RCharFilter::AlphaStrictFilter(Letters | Digits, [](char16_t c) {
    return IsLetter(c) || IsDigit(c);
});
constinit const RCharFilter RCharFilter::IntegerHexaFilter(Digits | HexadecimalLetters, IsHexadecimal);
constinit const RCharFilter RCharFilter::IntegerFilter(Digits,
                                                       [](char16_t c) { return IsDigit(c) || c == u'-'; });
constinit const RCharFilter RCharFilter::FloatFilter(Digits | Punctuation, [](char16_t c) {
    return IsDigit(c) || c == u'-' || c == u'.';
});
