#include "values/RNumberText.h"

#include <cmath>

#include "foundation/texts/RCharacters.h"
#include "foundation/texts/RStringList.h"
#include "foundation/texts/RTextScanner.h"

namespace {

bool HasDecimalComma(const RString& text) {
    const int32_t comma = text.FindChar(u',');
    return comma > 0 && RIsDigit(text[comma - 1]) && RIsDigit(text[comma + 1]);
}

template <class T>
std::pair<T, T> ParsePair(const RString& text, RTextScanner& (RTextScanner::*read)(T&)) {
    std::pair<T, T> numbers{};
    for (const RString& pattern : RStringList{"{0},{1}", "{0};{1}"}) {
        RTextScanner scanner(pattern, text);
        (scanner.*read)(numbers.first);
        (scanner.*read)(numbers.second);
        if (scanner.GetFieldCount() == 2) break;
    }
    return numbers;
}

}  // namespace

bool RTextToNumber(const RString& text, double& number) {
    int32_t charactersRead = 0;
    const double read = text.ToDouble(&charactersRead);
    if (charactersRead == 0 || !std::isfinite(read) || HasDecimalComma(text)) return false;
    number = read;
    return true;
}

bool RTextToNumber(const RString& text, int64_t& number) {
    int32_t charactersRead = 0;
    const int64_t read = text.ToInteger(10, &charactersRead);
    if (charactersRead == 0 || !RIsDigit(text[charactersRead - 1])) return false;
    number = read;
    return true;
}

std::pair<int32_t, int32_t> RParseIntPair(const RString& text) {
    return ParsePair(text, &RTextScanner::GetInt32);
}

std::pair<double, double> RParseDoublePair(const RString& text) {
    std::pair<double, double> numbers = ParsePair(text, &RTextScanner::GetDouble);
    if (!std::isfinite(numbers.first)) numbers.first = 0.0;
    if (!std::isfinite(numbers.second)) numbers.second = 0.0;
    return numbers;
}
