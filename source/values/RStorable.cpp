#include "values/RStorable.h"

#include "streams/xml/RXMLItem.h"

void RStorable::Save(RXMLItem& item) const {
    item.SetAttribute(name, GetValueText());
}

void RStorable::Load(const RXMLItem& item) {
    if (const RString* const text = item.FindAttribute(name))
        SetValueText(*text);
    else
        SetDefault();
}
