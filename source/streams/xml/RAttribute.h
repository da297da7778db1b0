#pragma once

#include <cstdint>

#include "foundation/RList.h"
#include "foundation/texts/RString.h"

// A named text: an attribute of an XML element, a field of a web form.
struct RAttribute {
    RString name;
    RString value;
};

// Attributes in ascending order of their names; case and accents do not count.
class RAttributeList : public RList<RAttribute> {
public:
    void Sort();  // after appending; of attributes with the same name the last comes first
    int32_t FindSorted(const RString& name) const noexcept;  // -1 when there is none
    int32_t InsertSorted(RAttribute attribute);              // before an attribute of the same name
};
