// Searching, splitting and editing texts.
#include <algorithm>

#include "foundation/texts/RCharReplacementTable.h"
#include "foundation/texts/RCharacters.h"
#include "foundation/texts/RString.h"
#include "foundation/texts/RStringList.h"

namespace {

// find(from) returns the next match at or after that index, or -1.
template <class Find>
int32_t ReplaceAll(RString& text, int32_t matchLength, const RString& replacement, const Find& find) {
    RString result;
    int32_t done = 0;
    int32_t matchCount = 0;
    for (int32_t found; (found = find(done)) >= 0; ++matchCount) {
        result.AppendPart(text, done, found - done).Append(replacement);
        done = found + matchLength;
    }
    if (matchCount > 0) text = result.AppendPart(text, done);
    return matchCount;
}

}  // namespace

int32_t RString::FindChar(char16_t character, int32_t from) const noexcept {
    for (int32_t index = std::max(from, 0); index < length; ++index)
        if ((*this)[index] == character) return index;
    return -1;
}

int32_t RString::FindLastChar(char16_t character, int32_t from) const noexcept {
    int32_t index = std::min(from, length - 1);
    while (index >= 0 && (*this)[index] != character)
        --index;
    return std::max(index, -1);
}

int32_t RString::FindNoCase(const RString& needle, int32_t start) const noexcept {
    if (needle.IsEmpty()) return -1;
    for (int32_t index = std::max(start, 0); index <= length - needle.length; ++index) {
        int32_t matched = 0;
        while (matched < needle.length && RToLower((*this)[index + matched]) == RToLower(needle[matched]))
            ++matched;
        if (matched == needle.length) return index;
    }
    return -1;
}

int32_t RString::ReplaceNoCase(const RString& needle, const RString& replacement) {
    return ReplaceAll(*this, needle.length, replacement,
                      [&](int32_t from) { return FindNoCase(needle, from); });
}

int32_t RString::ReplaceChar(char16_t character, const RString& replacement) {
    return ReplaceAll(*this, 1, replacement, [&](int32_t from) { return FindChar(character, from); });
}

void RString::Remove(int32_t index, int32_t count) {
    if (index < 0 || index >= length || count <= 0) return;
    Reserve(length);
    const int32_t end = index + std::min(count, length - index);
    std::copy(Units() + end, Units() + length, WritableUnits() + index);
    SetLength(length - (end - index));
}

// Ignores all separators at the start, and one at the end. Elsewhere, two in a row yield an empty piece.
void RString::Split(char16_t separator, RStringList& pieces) const {
    const RString text = *this;  // this text may be an item of `pieces`, which grows
    int32_t start = 0;
    while (start < text.length && text[start] == separator)
        ++start;
    while (start < text.length) {
        const int32_t found = text.FindChar(separator, start);
        const int32_t end = found < 0 ? text.length : found;
        pieces.Append(text.SubString(start, end - start));
        start = end + 1;
    }
}

void RString::SplitAtText(const RString& separator, RStringList& pieces) const {
    const RString text = *this;  // both texts may be items of `pieces`, which grows
    const RString mark = separator;
    int32_t start = 0;
    for (int32_t found; (found = text.FindNoCase(mark, start)) >= 0; start = found + mark.length)
        pieces.Append(text.SubString(start, found - start));
    if (start < text.length) pieces.Append(text.SubString(start));
}

void RString::TrimLeft() {
    int32_t blanks = 0;
    while (blanks < length && RIsBlank((*this)[blanks]))
        ++blanks;
    *this = SubString(blanks);
}

void RString::Trim() {
    TrimLeft();
    int32_t end = length;
    while (end > 0 && RIsBlank((*this)[end - 1]))
        --end;
    *this = SubString(0, end);
}

RString RString::Trimmed() const {
    RString text = *this;
    text.Trim();
    return text;
}

RString RString::Substitute(const RCharReplacementTable& table, const RString& source) {
    RString result;
    int32_t done = 0;
    for (int32_t index = 0; index < source.length; ++index) {
        const char16_t character = source[index];
        if (character > 255 || !table.replaced[character]) continue;
        result.AppendPart(source, done, index - done).Append(table.texts[character]);
        done = index + 1;
    }
    return done == 0 ? source : result.AppendPart(source, done);
}
