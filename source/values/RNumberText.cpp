#include "values/RNumberText.h"

#include <cmath>
#include <concepts>

#include "foundation/RStringList.h"
#include "foundation/RTextScanner.h"

namespace {

bool IsDigit(char16_t character) {
    return character >= u'0' && character <= u'9';
}

bool HasDecimalComma(const RString& text) {
    const int32_t comma = text.FindChar(u',');
    return comma > 0 && IsDigit(text[comma - 1]) && IsDigit(text[comma + 1]);
}

void ReadField(RTextScanner& scanner, double& number) {
    scanner.GetDouble(number);
}
void ReadField(RTextScanner& scanner, float& number) {
    scanner.GetFloat(number);
}
void ReadField(RTextScanner& scanner, int64_t& number) {
    scanner.GetInt64(number);
}
void ReadField(RTextScanner& scanner, int32_t& number) {
    scanner.GetInt32(number);
}
void ReadField(RTextScanner& scanner, int16_t& number) {
    scanner.GetInt16(number);
}

template <class T>
std::pair<T, T> ParsePair(const RString& text) {
    std::pair<T, T> numbers{};
    for (const RString& pattern : RStringList{"{0},{1}", "{0};{1}"}) {
        RTextScanner scanner(pattern, text);
        ReadField(scanner, numbers.first);
        ReadField(scanner, numbers.second);
        if (scanner.GetFieldCount() == 2) break;
    }
    return numbers;
}

}  // namespace

bool RTextToNumber(const RString& text, double& number) {
    const double read = text.ToDouble();
    if (!std::isfinite(read) || HasDecimalComma(text)) return false;
    number = read;
    return true;
}

template <class T>
bool RScanNumber(const RString& pattern, const RString& text, T& number) {
    T read{};
    RTextScanner scanner(pattern, text);
    ReadField(scanner, read);
    if (scanner.GetFieldCount() != 1) return false;
    if constexpr (std::floating_point<T>)
        if (!std::isfinite(read) || HasDecimalComma(text)) return false;
    number = read;
    return true;
}

template bool RScanNumber(const RString&, const RString&, double&);
template bool RScanNumber(const RString&, const RString&, float&);
template bool RScanNumber(const RString&, const RString&, int64_t&);
template bool RScanNumber(const RString&, const RString&, int32_t&);
template bool RScanNumber(const RString&, const RString&, int16_t&);

std::pair<int32_t, int32_t> RParseIntPair(const RString& text) {
    return ParsePair<int32_t>(text);
}

std::pair<double, double> RParseDoublePair(const RString& text) {
    std::pair<double, double> numbers = ParsePair<double>(text);
    if (!std::isfinite(numbers.first)) numbers.first = 0.0;
    if (!std::isfinite(numbers.second)) numbers.second = 0.0;
    return numbers;
}
