#pragma once

#include "foundation/RList.h"
#include "foundation/texts/RString.h"

class RStringList : public RList<RString> {
public:
    using RList<RString>::RList;

    RString Join(const RString& separator) const;

    // For a list sorted without regard to case and accents. Returns the index of an equal text, or -1.
    int32_t FindSortedNoCase(int32_t low, int32_t high, const RString& text) const noexcept;
};
