#include "values/RValueNumber.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdlib>
#include <limits>

#include "foundation/texts/RFormatter.h"
#include "streams/xml/RXMLItem.h"
#include "values/RRounding.h"
#include "values/RStoreContext.h"
#include "values/RTypedText.h"

namespace {

template <class T>
bool ReadAttribute(const RXMLItem& item, const RString& name, T& field) {
    const RString* const text = item.FindAttribute(name);
    if (text) RFromStoredText(*text, field);
    return text != nullptr;
}

}  // namespace

template <class T>
RValueNumber<T>::RValueNumber(RValueLink<T> number, T lowest, T highest)
    : minimum(lowest), maximum(highest), link(number) {
    Write(RValueNumber::Constrain(GetNumber()));
    defaultNumber = number.Get();
    increment = RNarrow<T>((static_cast<double>(maximum) - static_cast<double>(minimum)) * 0.001);
    if (!(increment > 0)) increment = 1;
    maximalIncrement = static_cast<T>(increment * 10);
}

template <class T>
void RValueNumber<T>::Bind(RValueLink<T> number) {
    link = number;
    Validate();
}

template <class T>
RString RValueNumber<T>::GetValueText() const {
    if constexpr (std::integral<T>)
        return RToStoredText(GetNumber());
    else
        return RString::FromDouble(GetNumber(), 6);
}

template <class T>
void RValueNumber<T>::SetValueText(const RString& text) {
    T number = GetNumber();
    RFromStoredText(text, number);
    Write(number);
}

template <class T>
void RValueNumber<T>::Save(RXMLItem& item) const {
    item.SetAttribute(GetName(), RToStoredText(GetNumber()));
}

template <class T>
void RValueNumber<T>::Load(const RXMLItem& item) {
    if (const RString* const text = item.FindAttribute(GetName()))
        SetValueText(*text);
    else
        SetDefault();
}

template <class T>
void RValueNumber<T>::LoadDefinition(const RXMLItem& definition) {
    RValue::LoadDefinition(definition);
    ReadAttribute(definition, "min", minimum);
    ReadAttribute(definition, "max", maximum);
    const bool hasDefault = ReadAttribute(definition, "default", defaultNumber);
    T number = hasDefault ? defaultNumber : GetNumber();
    if (ReadAttribute(definition, "value", number) && !hasDefault) defaultNumber = number;
    Write(number);
    ReadAttribute(definition, "inc", increment);
    if (!ReadAttribute(definition, "maxinc", maximalIncrement))
        maximalIncrement = std::max(maximalIncrement, increment);
    ReadAttribute(definition, "format", format);
}

template <class T>
const RCharFilter& RValueNumber<T>::GetCharFilter() const {
    const bool isPlainNumber = std::integral<T> && format == "{0}" && !toText;
    return isPlainNumber ? RCharFilter::IntegerFilter : RCharFilter::AllFilter;
}

template <class T>
bool RValueNumber<T>::SetPlain(double number) {
    return std::isfinite(number) && Change(RNarrow<T>(std::integral<T> ? RRoundHalfUp(number) : number));
}

template <class T>
bool RValueNumber<T>::ParseText(const RString& text) {
    T number = GetNumber();
    if (!FromText(text, number)) return false;
    Change(number);
    return true;
}

template <class T>
bool RValueNumber<T>::Step(int32_t count, int32_t power) {
    double factor = std::exp2(power);
    if constexpr (std::integral<T>) factor = std::trunc(factor);
    return Change(Move(GetNumber(), count * std::min<double>(maximalIncrement, factor * increment)));
}

template <class T>
bool RValueNumber<T>::StepFine(int32_t count) {
    double increments = count;
    if constexpr (std::integral<T>)
        if (count != 0) increments = std::copysign(std::max(std::abs(count / 4), 1), count);
    return Change(Move(GetNumber(), increments * increment));
}

template <class T>
double RValueNumber<T>::GetRelative() const {
    if (maximum == minimum) return 0.0;
    const double lowest = minimum;
    return std::clamp((GetNumber() - lowest) / (maximum - lowest), 0.0, 1.0);
}

template <class T>
bool RValueNumber<T>::SetRelative(double position) {
    return !std::isnan(position) && Take(RNarrow<T>(GetNumberAt(position)));
}

template <class T>
RString RValueNumber<T>::GetTextAt(double position) const {
    const T number = RNarrow<T>(GetNumberAt(position));
    return toText ? toText(static_cast<double>(number)) : ToText(number);
}

template <class T>
double RValueNumber<T>::GetZero() const {
    if (!(minimum < 0 && maximum > 0)) return 0;
    const double lowest = minimum;
    return -lowest / (maximum - lowest);
}

template <class T>
int32_t RValueNumber<T>::GetCount() const {
    if (!std::integral<T>) return 0;
    return RNarrow<int32_t>(static_cast<double>(maximum) - static_cast<double>(minimum) + 1.0);
}

template <class T>
RString RValueNumber<T>::ToText(T number) const {
    return RFormat(format, number);
}

template <class T>
bool RValueNumber<T>::FromText(const RString& text, T& number) const {
    return RTypedToNumber(text, format, number);
}

template <class T>
T RValueNumber<T>::Constrain(T number) const {
    return std::max(minimum, std::min(number, maximum));  // in this order NaN becomes the minimum
}

template <class T>
double RValueNumber<T>::GetNumberAt(double position) const {
    const double lowest = minimum;
    const double distance = (maximum - lowest) * position;
    return lowest + (std::integral<T> ? std::trunc(distance + 0.5) : distance);
}

template <class T>
T RValueNumber<T>::Move(T number, double distance) const {
    if constexpr (std::same_as<T, int64_t>) {  // a double would lose the last digits
        int64_t sum = 0;
        if (!__builtin_add_overflow(number, RNarrow<int64_t>(distance), &sum)) return sum;
        return distance > 0.0 ? std::numeric_limits<T>::max() : std::numeric_limits<T>::min();
    } else {
        return RNarrow<T>(number + distance);
    }
}

template <class T>
void RValueNumber<T>::Write(T number) {
    if (number != GetNumber()) link.Set(number);
}

template <class T>
void RValueNumber<T>::SetIncrements(T fine, T coarse) {
    const double onePercent = (static_cast<double>(maximum) - static_cast<double>(minimum)) * 0.01;
    increment = onePercent < fine ? RNarrow<T>(onePercent) : fine;
    maximalIncrement = onePercent < fine ? RNarrow<T>(onePercent * 10.0) : coarse;
}

template <class T>
bool RValueNumber<T>::MoveRelative(double distance) {
    return SetRelative(std::clamp(GetRelative() + distance, 0.0, 1.0));
}

template <class T>
bool RValueNumber<T>::Take(T number) {
    const T previous = GetNumber();
    Write(Constrain(number));
    return number != previous;
}

template <class T>
bool RValueNumber<T>::Change(T number) {
    const T previous = GetNumber();
    Write(Constrain(number));
    return GetNumber() != previous;
}

template class RValueNumber<double>;
template class RValueNumber<float>;
template class RValueNumber<int64_t>;
template class RValueNumber<int32_t>;
template class RValueNumber<int16_t>;

RValueStepDouble::RValueStepDouble() : RValueStepDouble(0.0, 0.0, 100.0) {
    step = 0.01;
}

RValueStepDouble::RValueStepDouble(RValueLink<double> number, double lowest, double highest)
    : RValueNumber(number, lowest, highest), step(0.1) {
    SetIncrements(0.1, 1.0);
}

void RValueStepDouble::LoadDefinition(const RXMLItem& definition) {
    RValueNumber::LoadDefinition(definition);
    double newStep = 0.0;
    ReadAttribute(definition, "step", newStep);
    if (newStep > 0.0) step = newStep;
}

double RValueStepDouble::Constrain(double number) const {
    return RValueNumber::Constrain(RRoundHalfUp(number * (1.0 / step)) * step);
}

double RValueStepDouble::Move(double number, double distance) const {
    if (distance == 0.0) return number;
    const double steps = std::max(RRoundHalfUp(std::abs(distance) / step), 1.0);
    constexpr double tolerance = 1e-9;  // 0.3 / 0.1 is a little less than 3
    return distance > 0.0 ? (std::floor(number / step + tolerance) + steps) * step
                          : (std::ceil(number / step - tolerance) - steps) * step;
}
