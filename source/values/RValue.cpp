#include "values/RValue.h"

#include "streams/xml/RXMLItem.h"
#include "values/RRounding.h"

RString RValue::GetText() const {
    return toText ? toText(GetPlain()) : FormatValue();
}

// If the text is the current one, the number stays unchanged. Otherwise it would be rounded to the visible
// digits when the user confirms an edit without having changed anything.
bool RValue::SetText(const RString& text) {
    bool isUnderstood = true;
    if (text != GetText()) {
        double number = GetPlain();
        isUnderstood = fromText ? fromText(text, number) : ParseText(text);
        if (fromText && isUnderstood) SetPlain(number);
    }
    Validate();
    return isUnderstood;
}

void RValue::LoadDefinition(const RXMLItem& definition) {
    if (const RString* const id = definition.FindAttribute("id")) SetName(*id);
}

int32_t RValue::GetIndex() const {
    return FindIndex(GetRelative());
}

int32_t RValue::FindIndex(double position) const {
    return RNarrow<int32_t>(RRoundHalfUp(position * (double(GetCount()) - 1)));
}

void RValue::ShowModulated(double number) {
    moved.reset();
    const double set = GetPlain();
    if (number == set) return;
    SetPlain(number);
    moved = {GetRelative(), GetText()};
    SetPlain(set);
}

double RValue::GetPosition(int32_t index) const {
    const int32_t count = GetCount();
    return count > 1 ? static_cast<double>(index) / (count - 1) : 0.0;
}
