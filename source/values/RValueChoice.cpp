#include "values/RValueChoice.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "streams/xml/RXMLItem.h"
#include "values/RRounding.h"
#include "values/RTypedText.h"

void RValueChoice::LoadDefinition(const RXMLItem& definition) {
    RValue::LoadDefinition(definition);
    const RString* const defaultEntry = definition.FindAttribute("default");
    const RString* const entry = definition.FindAttribute("value");
    if (defaultEntry) SetValueText(*defaultEntry);
    if (defaultEntry) defaultIndex = GetIndex();
    if (entry) SetValueText(*entry);
    if (entry && !defaultEntry) defaultIndex = GetIndex();
    Validate();
}

bool RValueChoice::SetPlain(double index) {
    return std::isfinite(index) && Change(RNarrow<int32_t>(RRoundHalfUp(index)));
}

bool RValueChoice::ParseText(const RString& text) {
    for (int32_t index = 0; index < GetCount(); ++index) {
        if (!RIsTypedEntry(text, GetEntryName(index))) continue;
        Choose(index);
        return true;
    }
    return false;
}

bool RValueChoice::StepFine(int32_t count) {
    return Change(int64_t{GetIndex()} + count);
}

double RValueChoice::GetRelative() const {
    const int32_t count = GetCount();
    return count > 1 ? static_cast<double>(GetIndex()) / (count - 1) : 0.0;
}

void RValueChoice::Choose(int64_t index) {
    const auto nearest = static_cast<int32_t>(std::max<int64_t>(std::min<int64_t>(index, GetCount() - 1), 0));
    if (nearest != GetIndex()) WriteIndex(nearest);
}

int32_t RValueChoice::GetIndexAt(double position) const {
    return RNarrow<int32_t>(position * (GetCount() - 1) + 0.5);
}

bool RValueChoice::Change(int64_t index) {
    const int32_t previous = GetIndex();
    Choose(index);
    return GetIndex() != previous;
}

bool RValueChoice::Take(int32_t index) {
    const int32_t previous = GetIndex();
    Choose(index);
    return index != previous;
}

RValueList::RValueList(RValueLink<int32_t> index, RStringList names)
    : link(index), entries(std::move(names)) {
    Validate();
    defaultIndex = GetIndex();
}

void RValueList::Bind(RValueLink<int32_t> index) {
    link = index;
    Validate();
}

RString RValueList::GetEntryName(int32_t index) const {
    return index >= 0 && index < entries.Count() ? entries[static_cast<size_t>(index)] : RString();
}
