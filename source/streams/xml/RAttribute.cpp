#include "streams/xml/RAttribute.h"

#include <algorithm>
#include <utility>

int32_t RAttributeList::FindSorted(const RString& name) const noexcept {
    return RFindSorted(0, Count() - 1, [&](int32_t index) {
        return (*this)[static_cast<size_t>(index)].name.CompareNoCase(name);
    });
}

int32_t RAttributeList::InsertSorted(RAttribute attribute) {
    const auto isBefore = [&](const RAttribute& other) {
        return other.name.CompareNoCase(attribute.name) < 0;
    };
    // What a file of ours lists is in order already.
    const auto place = empty() || isBefore(back()) ? end() : std::partition_point(begin(), end(), isBefore);
    return InsertAt(static_cast<int32_t>(place - begin()), std::move(attribute));
}
