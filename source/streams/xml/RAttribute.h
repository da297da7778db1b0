#pragma once

#include <cstdint>

#include "foundation/RList.h"
#include "foundation/texts/RString.h"

// A named text, such as an attribute of an XML element or a field of a web form.
struct RAttribute {
    RString name;
    RString value;
};

// A list of attributes, sorted by name without regard to case and accents. Each name is in it once.
class RAttributeList : public RList<RAttribute> {
public:
    void Sort();  // call this after Append; of equal names, only the last one stays
    int32_t FindSorted(const RString& name) const noexcept;  // -1 if there is none
    int32_t InsertSorted(RAttribute attribute);
};
