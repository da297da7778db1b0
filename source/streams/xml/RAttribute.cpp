#include "streams/xml/RAttribute.h"

#include <algorithm>
#include <utility>

static bool IsBefore(const RAttribute& a, const RAttribute& b) {
    return a.name.CompareNoCase(b.name) < 0;
}

int32_t RAttributeList::FindSorted(const RString& name) const noexcept {
    return RFindSorted(0, Count() - 1, [&](int32_t index) {
        return (*this)[static_cast<size_t>(index)].name.CompareNoCase(name);
    });
}

int32_t RAttributeList::InsertSorted(RAttribute attribute) {
    const auto position = std::partition_point(
        begin(), end(), [&](const RAttribute& other) { return IsBefore(other, attribute); });
    return InsertAt(static_cast<int32_t>(position - begin()), std::move(attribute));
}

void RAttributeList::Sort() {
    const auto isNotBefore = [](const RAttribute& a, const RAttribute& b) { return !IsBefore(a, b); };
    if (std::adjacent_find(begin(), end(), isNotBefore) == end()) return;  // as in all our own files
    std::reverse(begin(), end());
    std::stable_sort(begin(), end(), IsBefore);
    erase(std::unique(begin(), end(), isNotBefore), end());  // in a sorted list, these have equal names
}
