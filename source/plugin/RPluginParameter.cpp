/*
 * Holds one parameter of a plug-in and converts its value to and from text, XML attributes and
 * random settings. An Init method first sets the type, which decides whether the value, the index,
 * the switch or the text counts. Numbers from text, XML and chance then pass through SetValue or
 * SetIndex, which keep them in range. Load and Save build their attribute names in the same way,
 * so both need the same choice about the number at the end.
 */
#include "plugin/RPluginParameter.h"

#include <algorithm>
#include <cmath>

#include "foundation/RFormatter.h"
#include "foundation/RRandom.h"
#include "values/RNumberText.h"
#include "values/RRounding.h"

namespace {

// The inverse of FromPosition: takes one square root for each step of the scale. With scale 2, a
// fraction of 0.0625 becomes 0.25 and then 0.5. The fraction must not be negative.
double ToPosition(double fraction, RPluginParameter::Scale scale) {
    for (int32_t power = 0; power < scale; ++power)
        fraction = std::sqrt(fraction);
    return fraction;
}

// Squares once for each step, which gives low values more room on the control; 0 and 1 stay where
// they are.
double FromPosition(double position, RPluginParameter::Scale scale) {
    for (int32_t power = 0; power < scale; ++power)
        position *= position;
    return position;
}

}  // namespace

void RPluginParameter::Describe(Type newType, const RString& newName, const RString& newId,
                                const RString& newHelp) {
    type = newType;
    name = newName;
    id = newId;
    help = newHelp;
}

void RPluginParameter::InitFloat(const RString& newName, const RString& newId, const RString& newHelp,
                                 double lowest, double highest, double newDefault, const RUnit* newUnit) {
    Describe(Float, newName, newId, newHelp);
    minimum = lowest;
    maximum = highest;
    defaultValue = value = appliedValue = newDefault;
    unit = newUnit;
}

void RPluginParameter::InitEnum(const RString& newName, const RString& newId, const RString& newHelp,
                                std::span<const char* const> newEntries, int32_t newDefault) {
    Describe(Enumeration, newName, newId, newHelp);
    entries = newEntries;
    // An empty list gives a maximum of 0 instead of -1, so the range doesn't turn negative.
    maximum = std::max(0.0, static_cast<double>(entries.size()) - 1);
    defaultValue = index = newDefault;
}

void RPluginParameter::InitSwitch(const RString& newName, const RString& newId, const RString& newHelp,
                                  bool newDefault) {
    Describe(Switch, newName, newId, newHelp);
    defaultValue = on = newDefault;
}

void RPluginParameter::InitGroup(const RString& newName, const RString& newId, const RString& newHelp,
                                 bool newDefault) {
    Describe(Group, newName, newId, newHelp);
    defaultValue = on = newDefault;
    columns = {1, 2, 2};
}

// NaN leaves the old value in place, as it would slip through comparisons. Should the minimum
// exceed the maximum, the minimum wins, whereas std::clamp would be undefined.
void RPluginParameter::SetValue(double number) noexcept {
    if (!std::isnan(number)) Write(value, std::max(minimum, std::min(maximum, number)));
}

void RPluginParameter::SetIndex(int32_t number) noexcept {
    Write(index, std::max(static_cast<int32_t>(minimum), std::min(static_cast<int32_t>(maximum), number)));
}

RString RPluginParameter::GetFullName() const {
    return RJoinParameterName(prefix, qualifier);
}

RString RPluginParameter::GetValueText() const {
    switch (type) {
        case Float:
            // A unit takes precedence over the format, and the format over the plain number.
            if (unit) return unit->toText(GetValue());
            return format.IsEmpty() ? RString::FromDouble(GetValue(), 6) : RFormat(format, GetValue());
        case Integer:
            return format.IsEmpty() ? RString::FromInteger(GetIndex()) : RFormat(format, GetIndex());
        case Enumeration: {
            const auto entry = static_cast<size_t>(GetIndex());
            // An index beyond the entries shows as empty text instead of reading past the list.
            return entry < entries.size() ? entries[entry] : RString();
        }
        case Switch:
        case Group:
            return IsOn() ? "On" : "Off";
        default:
            return text;
    }
}

// Returns false and keeps the old value if the text can't be understood. Numbers out of range are
// accepted and limited.
bool RPluginParameter::SetValueText(const RString& valueText) {
    // What shows already stays, so that an edit which is only confirmed does not round the value.
    if (valueText.EqualsNoCase(GetValueText())) return true;
    double number = 0;
    switch (type) {
        case Float:
            if (!(unit ? unit->fromText(valueText, number) : RTextToNumber(valueText, number))) return false;
            SetValue(number);
            return true;
        case Integer:
            if (!RTextToNumber(valueText, number)) return false;
            SetIndex(RNarrow<int32_t>(number));
            return true;
        case Enumeration: {
            const auto entry = std::find_if(entries.begin(), entries.end(), [&](const char* entryName) {
                return valueText.EqualsNoCase(entryName);
            });
            if (entry == entries.end()) return false;
            SetIndex(static_cast<int32_t>(entry - entries.begin()));
            return true;
        }
        case Switch:
        case Group:
            if (!RTextToNumber(valueText, number)) return false;
            SetOn(valueText.EqualsNoCase("On") || number != 0);
            return true;
        case Text:
            text = valueText;
            return true;
        default:
            return false;
    }
}

// Takes over the description and the value, but keeps this parameter's own range, entries, default
// and applied value. Write is used directly, so the number is copied as it is and not limited to
// that range.
void RPluginParameter::CopyValue(const RPluginParameter& other) {
    type = other.type;
    name = other.name;
    id = other.id;
    unit = other.unit;
    format = other.format;
    Write(value, Read(other.value));
    Write(index, other.GetIndex());
    SetOn(Read(other.on));
    text = other.text;
}

// An amount of 1 draws new values regardless of the old ones; a smaller one moves numbers from
// where they are by at most that part of the range. isForced also reaches parameters that are
// otherwise left out.
void RPluginParameter::Randomize(double amount, bool isForced) {
    if (!isRandomizable && !isForced) return;
    const bool isNew = std::abs(amount - 1) < 1e-50;
    const double range = maximum - minimum;
    // Turns a uniform number from 0 to 1 into an offset between -amount and amount: 0.75 with an
    // amount of 0.2 gives 0.1.
    const auto draw = [&] { return (2 * RRandom::GetUniform() - 1) * amount; };

    switch (type) {
        case Float: {
            // The offset is added to the position, not the value, so a change feels equally large
            // everywhere on the scale. With scale 1, a value at 0.25 of its range is at position
            // 0.5; an offset of 0.1 gives 0.6, hence 0.36 of the range. An empty range would
            // divide by zero and counts as position 0.
            const double old = range > 0 ? ToPosition((value - minimum) / range, scale) : 0;
            const double position = isNew ? RRandom::GetUniform() : std::clamp(old + draw(), 0.0, 1.0);
            const double number = minimum + FromPosition(position, scale) * range;
            SetValue(isRandomizedWhole ? RRoundHalfUp(number) : number);
            appliedValue = value;
            break;
        }
        case Integer:
            SetIndex(RNarrow<int32_t>(
                RRoundHalfUp(isNew ? minimum + RRandom::GetUniform() * range : index + draw() * range)));
            break;
        case Enumeration: {
            const auto count = static_cast<double>(entries.size());
            // SetIndex brings results beyond the list back to its ends: of 4 entries, index 3 with
            // an offset of 0.5 gives 3 + 2 = 5, which becomes 3.
            SetIndex(RNarrow<int32_t>(isNew ? RRandom::GetUniform() * count
                                            : RRoundHalfUp(index + draw() * count)));
            break;
        }
        case Switch:
        case Group:
            // A switch can't change a little, so amounts below 0.5 leave it alone.
            if (amount >= 0.5) SetOn(RRandom::GetCoin());
            break;
        default:
            break;
    }
}

// Without the number, digits, spaces and control characters are cut from the end, so the
// identifier "gain 12" gives "parametergain". The loop needs no check for an empty string, because
// it stops at the last letter of "parameter" at the latest.
RString RPluginParameter::GetAttributeName(bool withoutNumber) const {
    const RString attribute = RString("parameter") + id;
    int32_t length = attribute.Length();
    const auto isNumber = [](char16_t c) { return c <= u' ' || (c >= u'0' && c <= u'9'); };
    while (withoutNumber && isNumber(attribute[length - 1]))
        --length;
    return attribute.SubString(0, length);
}

void RPluginParameter::Save(RXMLItem& item, bool withoutNumber) const {
    const RString attribute = GetAttributeName(withoutNumber);
    switch (type) {
        case Float:
            item.SetAttributeDouble(attribute, Read(value));
            break;
        case Integer:
            item.SetAttributeInt(attribute, GetIndex());
            break;
        case Enumeration:
            // Stored by name, so a saved choice survives when entries are moved or inserted. The
            // suffix keeps it apart from the plain attribute, which Load reads as an index.
            item.SetAttribute(attribute + "Enum", GetValueText());
            break;
        case Switch:
        case Group:
            if (hasSwitch) item.SetAttributeInt(attribute, Read(on));
            break;
        case Text:
            item.SetAttribute(attribute, text);
            break;
        default:
            break;
    }
}

void RPluginParameter::Load(const RXMLItem& item, bool withoutNumber) {
    const RString attribute = GetAttributeName(withoutNumber);
    // An attribute that is absent loads as the default, so the result doesn't depend on what was
    // set before.
    const RString standard = RString::FromDouble(defaultValue, type == Float ? 6 : 0);
    const auto loadWhole = [&] { return item.GetAttribute(attribute, standard).ToInteger(); };
    switch (type) {
        case Float: {
            double number = defaultValue;
            RTextToNumber(item.GetAttribute(attribute, standard), number);
            SetValue(number);
            break;
        }
        case Integer:
            SetIndex(RNarrow<int32_t>(static_cast<double>(loadWhole())));
            break;
        case Enumeration:
            if (const RString* const entry = item.FindAttribute(attribute + "Enum")) {
                // SetValueText leaves the index alone when no entry has that name; setting the
                // default first makes an unknown name load as the default.
                SetIndex(static_cast<int32_t>(defaultValue));
                SetValueText(*entry);
            } else {
                SetIndex(RNarrow<int32_t>(static_cast<double>(loadWhole())));
            }
            break;
        case Switch:
        case Group:
            if (hasSwitch) SetOn(static_cast<uint8_t>(loadWhole()));
            break;
        case Text:
            text = item.GetAttribute(attribute);
            break;
        default:
            break;
    }
}

// The separator only appears between two names: "Filter" and "Gain" give "Filter - Gain", while an
// empty one leaves the other unchanged.
RString RJoinParameterName(const RString& first, const RString& second) {
    if (first.IsEmpty() || second.IsEmpty()) return first + second;
    return first + " - " + second;
}
