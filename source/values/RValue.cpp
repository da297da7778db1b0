#include "values/RValue.h"

#include "streams/xml/RXMLItem.h"
#include "values/RRounding.h"

RString RValue::GetText() const {
    return toText ? toText(GetPlain()) : FormatValue();
}

// If the text is what the number shows already, the number stays unchanged, because reading it again would
// round it to the visible digits.
bool RValue::SetText(const RString& text) {
    bool isValid = true;
    if (text != GetText()) {
        double number = GetPlain();
        isValid = fromText ? fromText(text, number) : ParseText(text);
        if (fromText && isValid) SetPlain(number);
    }
    Validate();
    return isValid;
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
    modulated.reset();
    const double original = GetPlain();
    if (number == original) return;
    SetPlain(number);
    modulated = {GetRelative(), GetText()};
    SetPlain(original);
}

double RValue::GetPosition(int32_t index) const {
    const int32_t count = GetCount();
    return count > 1 ? static_cast<double>(index) / (count - 1) : 0.0;
}
