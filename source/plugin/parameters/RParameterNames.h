#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <vector>

#include "foundation/texts/RString.h"
#include "foundation/texts/RStringList.h"

// Finds parameters by the identifiers in stored settings. Old versions wrote these in other ways:
//
//     "Band 2 - Tap 1 - Feedback"  the current form
//     "Tap 1 - Feedback"           from versions without bands: means the first band
//     "Tap 1 Feedback (Band 2)"
class RParameterNames {
public:
    explicit RParameterNames(std::vector<RString> parameterIdentifiers);

    // Returns the parameter's index, or -1 if there is none. Ignores case. An empty name, as in unused
    // entries of the settings, refers to the first parameter.
    int32_t FindExact(const RString& name) const;
    // If the name has none of the known forms, returns the parameter with the most similar identifier; -1:
    // none has a word in common with it.
    int32_t Find(const RString& name) const;

private:
    struct IgnoreCase {
        bool operator()(const RString& a, const RString& b) const noexcept { return a.CompareNoCase(b) < 0; }
    };
    using Index = std::map<RString, int32_t, IgnoreCase>;

    int32_t FindSimilar(const RString& name) const;

    std::vector<RString> identifiers;
    mutable std::vector<RStringList> words;  // of the identifiers; made when first needed
    mutable std::once_flag wordsOnceFlag;
    Index exact;
    Index loose;  // with blanks instead of " - "
};
