#pragma once

#include <gtest/gtest.h>

#include <cstdint>
#include <set>
#include <string>

#include "values/REnumNames.h"

// Expects that each name of an enumeration, in any case, is parsed back to its entry, and that indexes
// outside the enumeration have no name. Skips `sharedNames`, which several entries have.
template <class E>
void ExpectNamesToReadBack(const std::set<std::string>& sharedNames = {}) {
    for (int32_t index = 0; index < REnumCount<E>; ++index) {
        const RString name = RGetEnumName(static_cast<E>(index));
        ASSERT_FALSE(name.IsEmpty());
        if (sharedNames.contains(name.ConvertToUTF8())) continue;
        for (const RString& text : {name, name.UpperCase(), name.LowerCase()})
            EXPECT_EQ(static_cast<int32_t>(RParseEnum<E>(text)), index) << text;
    }
    EXPECT_EQ(RGetEnumName(static_cast<E>(REnumCount<E>)), "");
    EXPECT_EQ(RGetEnumName(static_cast<E>(-1)), "");
}

template <class... E>
void ExpectAllToReadBack() {
    (ExpectNamesToReadBack<E>(), ...);
}
