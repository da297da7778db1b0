#include "gui/forms/REditedParameter.h"

#include <algorithm>
#include <cmath>

#include "values/RRounding.h"

using Type = RParameterValue::Type;

bool REditedParameter::SetPlain(double number) {
    const double before = parameter.Get();
    parameter.Set(parameter.type == Type::Float ? number : RRoundHalfUp(number));
    return parameter.Get() != before;
}

// Steps add up tiny errors, which texts would show: "0% left" instead of "center". So a number that differs
// from a round one only by such an error becomes exactly round.
bool REditedParameter::SetRelative(double position) {
    constexpr double parts = 1e6;
    constexpr double largestError = 1e-12;
    const double number = parameter.FromNormalized(position);
    const double rounded = RRoundHalfUp(number * parts) / parts;
    return SetPlain(std::abs(number - rounded) < largestError ? rounded : number);
}

RString REditedParameter::ToText(double number) const {
    const bool isKnown =
        adapter && number <= parameter.maximum;  // a tempo-synced delay can exceed the maximum
    return isKnown ? adapter->GetParameterValueNameFrom01(0, parameter.ToNormalized(number))
                   : parameter.ToText(number);
}

bool REditedParameter::ParseText(const RString& text) {
    double number = 0;
    if (!(adapter ? adapter->ReadValueText(0, text, number) : parameter.FromText(text, number))) return false;
    adapter ? SetRelative(number) : SetPlain(number);
    return true;
}

bool REditedParameter::Step(int32_t count, int32_t power) {
    constexpr double largest = 10;
    return Move(count * std::min(std::exp2(power), largest));
}

// Integers change by 1 for every four fine steps, which most controls send for one pixel of a drag, but
// always by at least 1.
bool REditedParameter::StepFine(int32_t count) {
    if (parameter.type != Type::Integer) return Move(count);
    const int32_t whole = count / 4;
    return Move(whole != 0 ? whole : std::clamp(count, -1, 1));
}

bool REditedParameter::Move(double steps) {
    if (parameter.type != Type::Float) return SetPlain(parameter.Get() + steps);
    const double step = parameter.scale == RParameterValue::Linear ? 0.0005 : 0.001;  // of the range
    return SetRelative(std::clamp(GetRelative() + steps * step, 0.0, 1.0));
}

int32_t REditedParameter::GetCount() const {
    switch (parameter.type) {
        case Type::Integer:
            return RNarrow<int32_t>(parameter.maximum - parameter.minimum + 1);
        case Type::Enumeration:
            return static_cast<int32_t>(parameter.entries.size());
        default:
            return 0;
    }
}
