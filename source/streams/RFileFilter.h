#pragma once

#include <vector>

#include "foundation/texts/RStringList.h"

// A file type that users can choose in a file dialog.
struct RFileFilter {
    RFileFilter(const RString& filterDescription, const RString& extensionList);  // "wav;mp3;flac"

    bool Accepts(const RString& fileName) const;  // a filter without extensions accepts every file
    RString GetFirstExtension() const { return extensions.empty() ? RString() : extensions.front(); }

    RString description;
    RStringList extensions;  // without dots, sorted without regard to case
};

class RFileFilterList : public std::vector<RFileFilter> {
public:
    using std::vector<RFileFilter>::vector;

    bool Accepts(const RString& fileName) const;  // true if any filter does; false for an empty list
    RString GetFirstExtension() const;
};
