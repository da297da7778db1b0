// Conversions between numbers and texts. None depends on the locale, because the host may have set any.
#include <algorithm>
#include <charconv>
#include <limits>

#include "foundation/RThrow.h"
#include "foundation/texts/RString.h"

namespace {

RString FromMagnitude(uint64_t magnitude, bool negative, int radix, int width, char16_t pad) {
    char digits[64];
    const char* const end =
        std::to_chars(digits, digits + sizeof digits, magnitude, std::clamp(radix, 2, 16)).ptr;

    char16_t text[65];  // 64 binary digits and a sign
    char16_t* start = std::end(text);
    for (const char* digit = end; digit != digits;) {
        const char character = *--digit;
        *--start = static_cast<char16_t>(character >= 'a' ? character - 'a' + 'A' : character);
    }
    const char16_t* const padded = std::end(text) - std::min(width, 62);
    while (start > padded)
        *--start = pad;
    if (negative) *--start = u'-';
    return RString::FromWideText(std::u16string_view(start, std::end(text)));
}

int DigitValue(char16_t character) noexcept {
    if (character >= u'0' && character <= u'9') return character - u'0';
    if (character >= u'A' && character <= u'F') return character - u'A' + 10;
    if (character >= u'a' && character <= u'f') return character - u'a' + 10;
    return 16;
}

// Returns infinity for a well-formed number that is too large for a double, and 0 for one too small.
double GetOutOfRangeValue(const std::string& number) noexcept {
    const size_t exponentMark = std::min(number.find_first_of("eE"), number.size());
    const size_t point = std::min(number.find('.'), exponentMark);
    const size_t firstDigit = number.find_first_of("123456789");
    const double digitsBeforePoint = static_cast<double>(point) - static_cast<double>(firstDigit);
    const bool smallExponent = exponentMark + 1 < number.size() && number[exponentMark + 1] == '-';
    double exponent = 0.0;
    for (size_t index = exponentMark + 1; index < number.size(); ++index)
        if (number[index] >= '0' && number[index] <= '9') exponent = exponent * 10.0 + (number[index] - '0');
    return digitsBeforePoint + (smallExponent ? -exponent : exponent) > 0.0
               ? std::numeric_limits<double>::infinity()
               : 0.0;
}

}  // namespace

RString RString::FromInteger(int64_t value, int radix, int width, char16_t pad) {
    const auto bits = static_cast<uint64_t>(value);
    return FromMagnitude(value < 0 ? 0 - bits : bits, value < 0, radix, width, pad);
}

RString RString::FromUnsigned(uint64_t value, int radix, int width, char16_t pad) {
    return FromMagnitude(value, false, radix, width, pad);
}

RString RString::FromHex64(int64_t value) {
    return FromInteger(value, 16, 16, u'0');
}

RString RString::FromDouble(double value, int digits) {
    char text[512];  // the largest double has 309 digits before its point
    const int precision = std::clamp(digits, 0, 99);
    const auto format = precision < 10 ? std::chars_format::fixed : std::chars_format::general;
    const char* const end = std::to_chars(text, std::end(text), value, format, precision).ptr;
    RString result;
    std::copy<const char*>(text, end, result.OpenGap(0, end - text));
    return result;
}

int64_t RString::ToInteger(int radix, int32_t* charactersRead) const noexcept {
    const bool negative = (*this)[0] == u'-';
    int32_t index = negative ? 1 : 0;
    uint64_t value = 0;
    for (; DigitValue((*this)[index]) < std::min(radix, 16); ++index)
        value = value * static_cast<uint64_t>(radix) + static_cast<uint64_t>(DigitValue((*this)[index]));
    if (charactersRead) *charactersRead = index;
    return static_cast<int64_t>(negative ? 0 - value : value);
}

// Reads the same numbers as atof in the "C" locale, but not "inf", "nan" or hexadecimal numbers.
double RString::ToDouble(int32_t* charactersRead) const noexcept {
    if (charactersRead) *charactersRead = 0;
    int32_t index = 0;
    while ((*this)[index] == u' ' || ((*this)[index] >= u'\t' && (*this)[index] <= u'\r'))
        ++index;
    const bool negative = (*this)[index] == u'-';
    if (negative || (*this)[index] == u'+') ++index;

    const int32_t start = index;
    std::string number;
    constexpr std::u16string_view allowed = u"0123456789.eE+-";
    while (allowed.find((*this)[index]) != std::u16string_view::npos)
        number.push_back(static_cast<char>((*this)[index++]));
    if (number.empty() || number[0] == 'e' || number[0] == 'E' || number[0] == '+' || number[0] == '-')
        return 0.0;

    double value = 0.0;
    const auto read = std::from_chars(number.data(), number.data() + number.size(), value);
    if (read.ec == std::errc::invalid_argument) return 0.0;
    number.resize(static_cast<size_t>(read.ptr - number.data()));
    if (charactersRead) *charactersRead = start + static_cast<int32_t>(number.size());
    if (read.ec == std::errc::result_out_of_range) value = GetOutOfRangeValue(number);
    return negative ? -value : value;
}

int RHexDigitValue(char16_t digit) {
    const int value = DigitValue(digit);
    if (value > 15) RThrow("Invalid character to be converted to a number.");
    return value;
}
