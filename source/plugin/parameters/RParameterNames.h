#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <vector>

#include "foundation/texts/RString.h"
#include "foundation/texts/RStringList.h"

// Finds parameters again by the identifiers under which settings refer to them. Settings of old versions
// write them in other ways:
//
//     "Band 2 - Tap 1 - Feedback"  as it is
//     "Tap 1 - Feedback"           from the time before there were bands: it means the first one
//     "Tap 1 Feedback (Band 2)"
class RParameterNames {
public:
    explicit RParameterNames(std::vector<RString> parameterIdentifiers);

    // The parameter's place in the list, or -1. Case does not count. An empty name is that of an unused
    // place in the settings, which refers to the first parameter.
    int32_t FindExact(const RString& name) const;
    // When no way of writing fits, the parameter with the most similar identifier. -1: they share no word.
    int32_t Find(const RString& name) const;

private:
    struct IgnoreCase {
        bool operator()(const RString& a, const RString& b) const noexcept { return a.CompareNoCase(b) < 0; }
    };
    using Index = std::map<RString, int32_t, IgnoreCase>;

    int32_t FindSimilar(const RString& name) const;

    std::vector<RString> identifiers;
    mutable std::vector<RStringList> words;  // of them, as soon as a name is like none
    mutable std::once_flag areWordsKnown;
    Index exact;
    Index loose;  // with blanks instead of " - "
};
