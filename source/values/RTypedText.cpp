#include "values/RTypedText.h"

#include <cmath>
#include <concepts>
#include <limits>

#include "foundation/texts/RCharacters.h"
#include "values/RRounding.h"

namespace {

RString RemoveBlanks(RString text) {
    text.ReplaceChar(u' ', "");
    return text;
}

// Returns whether a comma is ambiguous: "1,500" may mean 1.5 or 1500.
bool HasAmbiguousComma(const RString& text) {
    const int32_t comma = text.FindChar(u',');
    int32_t end = comma + 1;
    while (RIsDigit(text[end]))
        ++end;
    return comma > 0 && end - comma == 4 && text.SubString(0, comma).ToDouble() != 0;
}

struct Conversion {
    RString typed;
    RString shown;
    double factor;
};
constexpr Conversion conversions[] = {
    {"s", "ms", 1000}, {"sec", "ms", 1000},  {"ms", "s", 0.001}, {"kHz", "Hz", 1000},
    {"k", "Hz", 1000}, {"Hz", "kHz", 0.001}, {"k", "kHz", 1},    {"k", "", 1000},
};

// Returns the factor that converts the typed unit to the shown one, or 0 if there is no conversion.
double GetFactor(const RString& typed, const RString& shown) {
    if (typed.IsEmpty() || RIsTypedEntry(typed, shown)) return 1;
    for (const Conversion& conversion : conversions)
        if (typed.EqualsNoCase(conversion.typed) && shown.EqualsNoCase(conversion.shown))
            return conversion.factor;
    // If the field shows no unit, any unit is accepted: "3 dB", "7 semitones".
    return shown.IsEmpty() && RIsLetter(typed[0]) ? 1 : 0;
}

bool IsSilence(const RString& text) {
    return text.EqualsNoCase("silence") || text.FindNoCase("-inf") == 0;
}

}  // namespace

template <class T>
bool RTypedToNumber(const RString& typed, const RString& format, T& number) {
    const RString prefix = format.SubString(0, format.FindChar(u'{')).Trimmed();
    const RString unit = format.SubString(format.FindLastChar(u'}') + 1).Trimmed();
    RString text = typed.Trimmed();
    if (text.FindNoCase(prefix) == 0) text = text.SubString(prefix.Length()).Trimmed();

    if (unit.EqualsNoCase("dB") && IsSilence(text)) {
        number = std::numeric_limits<T>::lowest();
        return true;
    }
    if (HasAmbiguousComma(text)) return false;
    text.ReplaceChar(u',', ".");
    int32_t length = 0;
    const double read = text.ToDouble(&length);
    const double factor = GetFactor(text.SubString(length).Trimmed(), unit);
    if (length == 0 || factor == 0 || !std::isfinite(read * factor)) return false;

    if constexpr (std::same_as<T, int64_t>) {  // a double may have lost the last digits
        int32_t wholeLength = 0;
        const int64_t whole = text.ToInteger(10, &wholeLength);
        if (factor == 1 && wholeLength == length && static_cast<double>(whole) == read) {
            number = whole;
            return true;
        }
    }
    const bool isRounded = std::integral<T> && factor != 1;
    number = RNarrow<T>(isRounded ? RRoundHalfUp(read * factor) : read * factor);
    return true;
}

template bool RTypedToNumber(const RString&, const RString&, double&);
template bool RTypedToNumber(const RString&, const RString&, float&);
template bool RTypedToNumber(const RString&, const RString&, int64_t&);
template bool RTypedToNumber(const RString&, const RString&, int32_t&);
template bool RTypedToNumber(const RString&, const RString&, int16_t&);

bool RIsTypedEntry(const RString& typed, const RString& entry) {
    return RemoveBlanks(typed).EqualsNoCase(RemoveBlanks(entry));
}

bool RTypedToSwitch(const RString& typed, bool& isOn) {
    double number = RIsTypedEntry(typed, "On");
    if (number == 0 && !RIsTypedEntry(typed, "Off") && !RTypedToNumber(typed, "{0}", number)) return false;
    isOn = number != 0;
    return true;
}
