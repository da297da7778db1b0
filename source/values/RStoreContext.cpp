#include "values/RStoreContext.h"

#include <algorithm>

// Older files store each element of an array in the attribute "value" of a subitem with the element's name.
RString RStoreContext::FindElement(const RString& name, const RString& fallback) const {
    if (const RXMLItem* const subItem = item->FindSubItem(name))
        return subItem->GetRequiredAttribute("value");
    return item->GetAttribute(name, fallback);
}

void RStoreContext::StoreFloatArray(std::span<float> values, const RString& prefix, int32_t first) const {
    for (float& value : values) {
        const RString name = prefix + RString::FromInteger(first++);
        if (saving)
            item->SetAttribute(name, RToStoredText(value));
        else
            RFromStoredText(FindElement(name, "0"), value);
    }
}

void RStoreContext::StoreByteArray(std::span<int8_t> values, const RString& prefix, int32_t first,
                                   bool fallback) const {
    // Most items are empty. This avoids a search for each switch.
    if (!saving && item->GetAttributes().empty() && item->GetSubItems().empty()) {
        std::fill(values.begin(), values.end(), static_cast<int8_t>(fallback));
        return;
    }
    for (int8_t& value : values) {
        const RString name = prefix + RString::FromInteger(first++);
        if (!saving)
            RFromStoredText(FindElement(name, RToStoredText(fallback)), value);
        else if ((value != 0) == fallback)
            item->RemoveAttribute(name);
        else
            item->SetAttribute(name, RToStoredText(value));
    }
}
