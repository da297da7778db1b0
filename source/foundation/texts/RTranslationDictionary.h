#pragma once

#include <memory>

#include "foundation/RList.h"
#include "foundation/texts/RString.h"

// Translations of (text, context) pairs, found without regard to case and accents.
class RTranslationDictionary {
public:
    void Add(const RString& text, const RString& context, const RString& translation);
    const RString& Translate(const RString& text, const RString& context) const noexcept;

    // Sets the dictionary of the whole process; null removes it. Call this before any other thread runs.
    static void Install(std::unique_ptr<const RTranslationDictionary> dictionary) noexcept;

private:
    struct Entry {
        RString text;
        RString context;
        RString translation;

        int Compare(const RString& otherText, const RString& otherContext) const noexcept;
    };

    RList<Entry> entries;  // sorted by text, then by context
};
