#include "plugin/effects/RPluginParameter.h"

#include <algorithm>
#include <cmath>

#include "foundation/texts/RCharacters.h"
#include "values/RNumberText.h"

using Value = RParameterValue;

RString RPluginParameter::GetFullName() const {
    return RJoinParameterName(GetGroup(), name);
}

void RPluginParameter::Randomize(double amount) noexcept {
    if (!isRandomizable) return;
    const auto [lowest, highest] = randomRange;
    const double before = value.GetNormalized();
    value.Randomize(amount);
    const double drawn = value.GetNormalized();
    value.SetNormalized(amount < 1 ? std::clamp(drawn, std::min(lowest, before), std::max(highest, before))
                                   : std::lerp(lowest, highest, drawn));
    value.SkipRamp();
}

RString RPluginParameter::GetAttributeName(bool withoutNumber) const {
    const RString attribute = RString("parameter") + id;
    int32_t length = attribute.Length();
    const auto isNumber = [](char16_t character) { return RIsBlank(character) || RIsDigit(character); };
    while (withoutNumber && isNumber(attribute[length - 1]))
        --length;
    return attribute.SubString(0, length);
}

void RPluginParameter::Save(RXMLItem& item, bool withoutNumber) const {
    const RString attribute = GetAttributeName(withoutNumber);
    switch (value.type) {
        case Value::Float:
            item.SetAttributeDouble(attribute, value.Get());
            break;
        case Value::Integer:
        case Value::Switch:
        case Value::Group:
            item.SetAttributeInt(attribute, static_cast<int32_t>(value.Get()));
            break;
        case Value::Enumeration:
            item.SetAttribute(attribute + "Enum", value.GetText());
            break;
        case Value::Text:
            item.SetAttribute(attribute, value.GetText());
            break;
        default:
            break;
    }
}

void RPluginParameter::Load(const RXMLItem& item, bool withoutNumber) {
    const RString attribute = GetAttributeName(withoutNumber);
    const RString defaultValue = RString::FromDouble(value.defaultValue, value.type == Value::Float ? 6 : 0);
    // A text that is not a number leaves the value unchanged.
    const auto loadWhole = [&] {
        auto whole = static_cast<int64_t>(value.Get());
        RTextToNumber(item.GetAttribute(attribute, defaultValue), whole);
        return whole;
    };
    switch (value.type) {
        case Value::Float: {
            double number = value.Get();
            RTextToNumber(item.GetAttribute(attribute, defaultValue), number);
            value.Set(number);
            break;
        }
        case Value::Integer:
            value.Set(static_cast<double>(loadWhole()));
            break;
        case Value::Enumeration:
            if (const RString* const entry = item.FindAttribute(attribute + "Enum")) {
                value.Set(value.defaultValue);
                value.SetText(*entry);
            } else {
                value.Set(static_cast<double>(loadWhole()));
            }
            break;
        case Value::Switch:
        case Value::Group:
            value.Set(static_cast<uint8_t>(loadWhole()));
            break;
        case Value::Text:
            value.SetText(item.GetAttribute(attribute));
            break;
        default:
            break;
    }
}

RString RJoinParameterName(const RString& first, const RString& second) {
    if (first.IsEmpty() || second.IsEmpty()) return first + second;
    return first + " - " + second;
}
