#include "streams/RFileFilter.h"

#include <algorithm>

#include "foundation/RListSort.h"
#include "streams/RFile.h"

RFileFilter::RFileFilter(const RString& filterDescription, const RString& extensionList)
    : description(filterDescription) {
    extensionList.Split(u';', extensions);
    RListSort(extensions);
}

bool RFileFilter::Accepts(const RString& fileName) const {
    return extensions.empty() ||
           extensions.FindSortedNoCase(0, extensions.Count() - 1, RFile::GetExtension(fileName)) >= 0;
}

bool RFileFilterList::Accepts(const RString& fileName) const {
    return std::any_of(begin(), end(), [&](const RFileFilter& filter) { return filter.Accepts(fileName); });
}

RString RFileFilterList::GetFirstExtension() const {
    for (const RFileFilter& filter : *this)
        if (!filter.extensions.empty()) return filter.GetFirstExtension();
    return {};
}
