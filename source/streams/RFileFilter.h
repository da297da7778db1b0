#pragma once

#include <vector>

#include "foundation/texts/RStringList.h"

// One entry of a file dialog's choice of file types.
struct RFileFilter {
    RFileFilter(const RString& filterDescription, const RString& extensionList);  // "wav;mp3;flac"

    bool Accepts(const RString& fileName) const;  // without extensions it accepts every file
    RString GetFirstExtension() const { return extensions.empty() ? RString() : extensions.front(); }

    RString description;
    RStringList extensions;  // without dots, sorted without regard to case
};

class RFileFilterList : public std::vector<RFileFilter> {
public:
    using std::vector<RFileFilter>::vector;

    bool Accepts(const RString& fileName) const;  // one filter is enough; an empty list accepts nothing
    RString GetFirstExtension() const;
};
