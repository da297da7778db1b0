#include "streams/xml/RXMLEntityTable.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

#include "foundation/texts/RCharacters.h"

namespace {

struct Entity {
    char16_t character;
    std::u16string_view reference;
};

constexpr Entity entities[] = {
    {u'&', u"&amp;"},   {u'<', u"&lt;"},   {u'>', u"&gt;"},
    {u'\'', u"&apos;"}, {u'"', u"&quot;"}, {u'\n', u"&#10;"},
};

// The reference for each ASCII character, or an empty text if it needs none.
constexpr std::array<std::u16string_view, 128> references = [] {
    std::array<std::u16string_view, 128> table{};
    for (const Entity& entity : entities)
        table[entity.character] = entity.reference;
    return table;
}();

constexpr size_t longestReference = 10;  // "&#1114111;"

// Returns the character for a reference such as "&name;", or 0 if it is unknown.
char32_t Resolve(std::u16string_view reference) {
    std::u16string name(reference);
    std::transform(name.begin(), name.end(), name.begin(), RToLower);
    for (const Entity& entity : entities)
        if (name == entity.reference) return entity.character;
    if (!name.starts_with(u"&#")) return 0;

    const bool hexadecimal = name[2] == u'x';
    const RString digits = RString::FromWideText(std::u16string_view(name).substr(hexadecimal ? 3 : 2));
    int32_t digitCount = 0;
    const int64_t code = digits.ToInteger(hexadecimal ? 16 : 10, &digitCount);
    const bool valid =
        digitCount == digits.Length() - 1 && code > 0 && code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF);
    return valid ? static_cast<char32_t>(code) : 0;
}

}  // namespace

RString RXMLEntityTable::Decode(std::u16string_view text) {
    size_t reference = text.find(u'&');
    if (reference == text.npos) return RString::FromWideText(text);

    std::u16string result;
    size_t done = 0;
    for (; reference != text.npos; reference = text.find(u'&', reference + 1)) {
        const size_t length = text.substr(reference, longestReference).find(u';') + 1;
        const char32_t character = length == 0 ? 0 : Resolve(text.substr(reference, length));
        if (character == 0) continue;
        result += text.substr(done, reference - done);
        if (character > 0xFFFF) result += static_cast<char16_t>(0xD7C0 + (character >> 10));
        result += static_cast<char16_t>(character > 0xFFFF ? 0xDC00 + (character & 0x3FF) : character);
        done = reference + length;
    }
    result += text.substr(done);
    return RString::FromWideText(result);
}

void RXMLEntityTable::AppendPlain(std::u16string& result, const RString& text) {
    const size_t start = result.size();
    result.resize(start + static_cast<size_t>(text.Length()));
    char16_t* const target = result.data() + start;
    for (int32_t index = 0; index < text.Length(); ++index)
        target[index] = text[index];
}

void RXMLEntityTable::AppendEncoded(std::u16string& result, const RString& text) {
    const size_t start = result.size();
    AppendPlain(result, text);
    const auto isSpecial = [](char16_t character) {
        return character < references.size() && !references[character].empty();
    };
    if (std::none_of(result.begin() + static_cast<ptrdiff_t>(start), result.end(), isSpecial)) return;

    result.resize(start);
    for (int32_t index = 0; index < text.Length(); ++index) {
        if (isSpecial(text[index]))
            result += references[text[index]];
        else
            result += text[index];
    }
}
