#include "plugin/effects/RParameterValue.h"

#include <algorithm>
#include <cmath>

#include "foundation/RRandom.h"
#include "foundation/texts/RFormatter.h"
#include "values/RLogFrequency.h"
#include "values/RRounding.h"
#include "values/RTypedText.h"

RParameterValue RParameterValue::MakeFloat(double lowest, double highest, double defaultValue,
                                           const RUnit* unit, Scale scale) {
    RParameterValue value;
    value.type = Float;
    value.scale = scale;
    value.minimum = lowest;
    value.maximum = highest;
    value.defaultValue = value.number = value.rampEnd = defaultValue;
    value.unit = unit;
    return value;
}

RParameterValue RParameterValue::MakePercents(double defaultFraction) {
    return MakeFloat(0, 1, defaultFraction, &RUnit::Percents);
}

RParameterValue RParameterValue::MakeDecibels(double lowest, double highest, double defaultValue) {
    RParameterValue value = MakeFloat(lowest, highest, defaultValue);
    value.format = "{+0.2} dB";
    return value;
}

RParameterValue RParameterValue::MakeLogFrequency(double defaultFrequency) {
    return MakeFloat(RToLogFrequency(20), RToLogFrequency(20'000), RToLogFrequency(defaultFrequency),
                     &RUnit::LogFrequency);
}

RParameterValue RParameterValue::MakeInteger(int32_t lowest, int32_t highest, int32_t defaultValue) {
    RParameterValue value;
    value.type = Integer;
    value.minimum = lowest;
    value.maximum = highest;
    value.defaultValue = value.number = defaultValue;
    return value;
}

RParameterValue RParameterValue::MakeEnum(std::span<const char* const> entries, int32_t defaultValue) {
    RParameterValue value;
    value.type = Enumeration;
    value.maximum = std::max(0.0, static_cast<double>(entries.size()) - 1);
    value.defaultValue = value.number = defaultValue;
    value.entries = entries;
    return value;
}

RParameterValue RParameterValue::MakeSwitch(bool isOn) {
    RParameterValue value;
    value.type = Switch;
    value.maximum = 255;
    value.defaultValue = value.number = isOn;
    return value;
}

RParameterValue RParameterValue::MakeGroup(bool isOn) {
    RParameterValue value = MakeSwitch(isOn);
    value.type = Group;
    return value;
}

double RParameterValue::ToNormalized(double plain) const noexcept {
    if (type == Switch || type == Group) return plain != 0;
    if (!(maximum > minimum)) return 0;
    double normalized = std::clamp((plain - minimum) / (maximum - minimum), 0.0, 1.0);
    for (int32_t power = 0; power < scale; ++power)
        normalized = std::sqrt(normalized);
    return normalized;
}

double RParameterValue::FromNormalized(double normalized) const noexcept {
    switch (type) {
        case Float:
            for (int32_t power = 0; power < scale; ++power)
                normalized *= normalized;
            return minimum + normalized * (maximum - minimum);
        case Integer:
            return RRoundHalfUp(minimum + normalized * (maximum - minimum));
        case Enumeration:  // each entry has an equal share
            return std::clamp(std::floor(normalized * static_cast<double>(entries.size())), minimum, maximum);
        default:
            return normalized >= 0.5;
    }
}

RString RParameterValue::ToText(double plain) const {
    switch (type) {
        case Float:
            if (unit) return unit->toText(plain);
            return format.IsEmpty() ? RString::FromDouble(plain, 6) : RFormat(format, plain);
        case Integer: {
            const auto whole = static_cast<int32_t>(plain);
            return format.IsEmpty() ? RString::FromInteger(whole) : RFormat(format, whole);
        }
        case Enumeration: {
            const auto entry = static_cast<size_t>(plain);
            return entry < entries.size() ? RString::FromStaticText(entries[entry]) : RString();
        }
        case Switch:
        case Group:
            return plain != 0 ? RString("On") : RString("Off");
        default:
            return {};
    }
}

bool RParameterValue::SetText(const RString& typed) {
    if (type == Text) {
        text = typed;
        return true;
    }
    double plain = 0;
    if (!FromText(typed, plain)) return false;
    Set(plain);
    return true;
}

bool RParameterValue::FromText(const RString& typed, double& plain) const {
    // Keeps the exact value if the text is unchanged, so that confirming an edit doesn't round it.
    if (typed.EqualsNoCase(GetText())) {
        plain = Get();
        return true;
    }
    double parsed = 0;
    switch (type) {
        case Float:
            if (!(unit ? unit->fromText(typed, parsed) : RTypedToNumber(typed, format, parsed))) return false;
            break;
        case Integer: {
            int32_t whole = 0;
            if (!RTypedToNumber(typed, format, whole)) return false;
            parsed = whole;
            break;
        }
        case Enumeration: {
            const auto entry = std::find_if(entries.begin(), entries.end(), [&](const char* name) {
                return RIsTypedEntry(typed, RString::FromStaticText(name));
            });
            if (entry == entries.end()) return false;
            parsed = static_cast<double>(entry - entries.begin());
            break;
        }
        case Switch:
        case Group: {
            bool isOn = false;
            if (!RTypedToSwitch(typed, isOn)) return false;
            parsed = isOn;
            break;
        }
        default:
            return false;
    }
    plain = std::max(minimum, std::min(maximum, parsed));
    return true;
}

void RParameterValue::Store(const RStoreContext& context, const RString& name, double fallback) {
    double plain = context.saving ? Get() : fallback;
    context.Store(name, plain, fallback);
    if (!context.saving) Set(plain);
}

void RParameterValue::Randomize(double amount) noexcept {
    const bool isNew = std::abs(amount - 1) < 1e-50;
    const auto draw = [&] { return (2 * RRandom::GetUniform() - 1) * amount; };
    switch (type) {
        case Float: {
            const double plain = FromNormalized(isNew ? RRandom::GetUniform()
                                                      : std::clamp(GetNormalized() + draw(), 0.0, 1.0));
            Set(isRandomizedWhole ? RRoundHalfUp(plain) : plain);
            SkipRamp();
            break;
        }
        case Integer:
            Set(isNew ? FromNormalized(RRandom::GetUniform())
                      : RRoundHalfUp(GetIndex() + draw() * (maximum - minimum)));
            break;
        case Enumeration:
            Set(isNew ? FromNormalized(RRandom::GetUniform())
                      : RRoundHalfUp(GetIndex() + draw() * static_cast<double>(entries.size())));
            break;
        case Switch:
        case Group:
            if (amount >= 0.5) Set(RRandom::FlipCoin());
            break;
        default:
            break;
    }
}
