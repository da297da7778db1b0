#include "foundation/texts/RWordSimilarity.h"

#include <algorithm>

#include "foundation/texts/RCharFilter.h"

RStringList RSplitIntoWords(const RString& name) {
    RStringList pieces;
    name.Split(u' ', pieces);

    RStringList words;
    for (const RString& piece : pieces) {
        std::u16string word = piece.ToWide();
        std::erase_if(word, [](char16_t unit) { return !RCharFilter::AlphaStrictFilter.Accepts(unit); });
        const bool isNumber =
            std::all_of(word.begin(), word.end(), [](char16_t unit) { return unit <= u'9'; });
        if (word.empty()) continue;
        if (isNumber && !words.empty())
            words.back() += " " + RString::FromWideText(word);
        else
            words.Append(RString::FromWideText(word));
    }
    return words;
}

int32_t RWordSimilarity(const RString& a, const RString& b) {
    return RWordSimilarity(RSplitIntoWords(a), RSplitIntoWords(b));
}

int32_t RWordSimilarity(const RStringList& wordsA, const RStringList& wordsB) {
    const auto common = std::count_if(wordsA.begin(), wordsA.end(), [&](const RString& word) {
        return std::any_of(wordsB.begin(), wordsB.end(),
                           [&](const RString& other) { return word.CompareNoAccents(other) == 0; });
    });
    if (common >= std::ssize(wordsA) || common >= std::ssize(wordsB)) return INT32_MAX;

    int32_t total = 0;
    for (auto start = wordsA.begin(); start != wordsA.end(); ++start) {
        for (auto other = wordsB.begin(); other != wordsB.end();) {
            const auto isSame = [](const RString& x, const RString& y) { return x.EqualsNoCase(y); };
            const auto end = std::mismatch(start, wordsA.end(), other, wordsB.end(), isSame).second;
            const auto run = static_cast<int32_t>(end - other);
            total += run * run;
            other += std::max(run, 1);
        }
    }
    return total;
}
