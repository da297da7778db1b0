#include "plugin/parameters/RParameterNames.h"

#include <algorithm>
#include <utility>

#include "foundation/texts/RCharacters.h"
#include "foundation/texts/RWordSimilarity.h"

namespace {

RString Loosen(RString identifier) {
    identifier.ReplaceNoCase("- Shape - Shape", "Shape");
    identifier.ReplaceNoCase(" - ", " ");
    return identifier;
}

bool IsCapital(char16_t character) {
    return character >= u'A' && character <= u'Z';
}

// Turns "Feedback (Band 2)" into "Band 2 Feedback": moves the text in parentheses in front of the last word
// before it that begins with a capital.
void MoveSuffixToFront(RString& name, int32_t open, int32_t close) {
    const RString suffix = name.SubString(open + 1, close - open - 1) + " ";
    int32_t word = std::max(open - 1, 0);
    while (word > 0 && !(RIsBlank(name[word - 1]) && IsCapital(name[word])))
        --word;
    const int32_t begin = std::max(open - 1, 0);
    name.Remove(begin, close + 1 - begin);
    name.Insert(std::min(word, name.Length()), suffix);
}

template <class Index>
int32_t LookUp(const Index& index, const RString& name) {
    const auto entry = index.find(name);
    return entry == index.end() ? -1 : entry->second;
}

}  // namespace

RParameterNames::RParameterNames(std::vector<RString> parameterIdentifiers)
    : identifiers(std::move(parameterIdentifiers)) {
    int32_t index = 0;
    for (const RString& identifier : identifiers) {
        exact.emplace(identifier, index);
        loose.emplace(Loosen(identifier), index);
        ++index;
    }
}

int32_t RParameterNames::FindExact(const RString& name) const {
    if (name.IsEmpty()) return 0;
    const int32_t index = LookUp(exact, name);
    return index >= 0 ? index : LookUp(exact, "Band 1 - " + name);
}

int32_t RParameterNames::Find(const RString& name) const {
    if (const int32_t index = FindExact(name); index >= 0) return index;

    RString loosened = name;
    for (;;) {
        const int32_t open = loosened.FindChar(u'(');
        const int32_t close = open < 0 ? -1 : loosened.FindChar(u')', open);
        if (close < 0) break;
        MoveSuffixToFront(loosened, open, close);
    }
    for (const RString& candidate : {loosened, "Band 1 " + loosened})
        if (const int32_t index = LookUp(loose, candidate); index >= 0) return index;
    return FindSimilar(loosened);
}

int32_t RParameterNames::FindSimilar(const RString& name) const {
    std::call_once(wordsOnceFlag, [this] {
        for (const RString& identifier : identifiers)
            words.push_back(RSplitIntoWords(identifier));
    });
    const RStringList nameWords = RSplitIntoWords(name);
    int32_t best = 0;
    int32_t bestIndex = -1;
    int32_t index = 0;
    for (const RStringList& identifierWords : words) {
        const int32_t similarity = RWordSimilarity(nameWords, identifierWords);
        if (similarity > best) {
            best = similarity;
            bestIndex = index;
        }
        ++index;
    }
    return bestIndex;
}
