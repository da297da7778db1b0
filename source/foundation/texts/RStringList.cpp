#include "foundation/texts/RStringList.h"

RString RStringList::Join(const RString& separator) const {
    RString joined;
    for (const RString& text : *this) {
        if (&text != &front()) joined += separator;
        joined += text;
    }
    return joined;
}

int32_t RStringList::FindSortedNoCase(int32_t low, int32_t high, const RString& text) const noexcept {
    return RFindSorted(
        low, high, [&](int32_t index) { return (*this)[static_cast<size_t>(index)].CompareNoCase(text); });
}
