#include "streams/xml/RXMLParseState.h"

#include <algorithm>
#include <array>
#include <cstdint>

#include "foundation/RThrow.h"
#include "streams/RStreamTextReader.h"

namespace {

enum class Kind : uint8_t { Ordinary, Blank, Special };

constexpr std::array<Kind, 256> kinds = [] {
    std::array<Kind, 256> table{};
    for (size_t character = 0; character <= u' '; ++character)
        table[character] = Kind::Blank;
    for (const char16_t character : std::u16string_view(u"<>\"/!="))
        table[character] = Kind::Special;
    return table;
}();

Kind KindOf(char16_t character) noexcept {
    return character < kinds.size() ? kinds[character] : Kind::Ordinary;
}

}  // namespace

bool RXMLParseState::IsToken(std::u16string_view text) noexcept {
    for (size_t index = 0; index < text.size(); ++index) {
        const char16_t character = text[index];
        if (KindOf(character) != Kind::Ordinary) return false;
        if (character < 0xD800 || character > 0xDFFF) continue;
        // Half of a surrogate pair would get lost in a file.
        if (character > 0xDBFF || ++index == text.size() || (text[index] & 0xFC00) != 0xDC00) return false;
    }
    return !text.empty();
}

void RXMLParseState::SetEncoding(const RString& name) {
    if (reader) reader->SetEncoding(name);
}

bool RXMLParseState::NextLine() {
    position = 0;
    do
        end = !reader || !reader->ReadLine(line);
    while (!end && line.empty());
    if (end) line.clear();
    return !end;
}

// Returns whether there were any blanks.
bool RXMLParseState::SkipBlanks() {
    bool skipped = false;
    while (HasInput() && line[position] <= u' ') {
        ++position;
        skipped = true;
    }
    return skipped;
}

char16_t RXMLParseState::NextSpecial() {
    SkipBlanks();
    return !end && KindOf(line[position]) == Kind::Special ? line[position++] : u'\0';
}

char16_t RXMLParseState::NextNonBlank() {
    SkipBlanks();
    return end ? u'\0' : line[position++];
}

std::u16string_view RXMLParseState::ReadToken() {
    SkipBlanks();
    if (end) return {};
    const std::u16string_view rest = std::u16string_view(line).substr(position);
    if (KindOf(rest.front()) == Kind::Special) return rest.substr(0, 1);

    size_t length = 1;
    while (length < rest.size() && KindOf(rest[length]) == Kind::Ordinary)
        ++length;
    position += length;
    return rest.substr(0, length);
}

// Reads up to a blank or the stop character.
std::u16string_view RXMLParseState::ReadWord(char16_t stop) {
    const size_t start = position;
    while (position < line.size() && line[position] > u' ' && line[position] != stop)
        ++position;
    return std::u16string_view(line).substr(start, position - start);
}

std::u16string_view RXMLParseState::ReadText(char16_t delimiter) {
    collected.clear();
    for (;;) {
        const bool blanks = SkipBlanks();
        if (end) return collected;
        const bool finished = line[position] == delimiter;
        if (blanks || (!finished && !collected.empty())) collected += u' ';
        if (finished) {
            ++position;
            return collected;
        }
        collected += ReadWord(delimiter);
    }
}

std::u16string_view RXMLParseState::ReadUntilText(std::u16string_view delimiter) {
    const auto isAtDelimiter = [&] { return line.compare(position, delimiter.size(), delimiter) == 0; };
    collected.clear();
    if (!HasInput()) return collected;
    for (;;) {
        SkipBlanks();
        if (end) RThrowInvalidContents("No ending delimiter found.");
        const size_t start = position;
        while (position < line.size() && line[position] > u' ' && !isAtDelimiter())
            ++position;
        if (position > start && !collected.empty()) collected += u' ';
        collected.append(line, start, position - start);
        if (isAtDelimiter()) {
            position += delimiter.size();
            return collected;
        }
    }
}

std::u16string_view RXMLParseState::ReadUntil(char16_t delimiter) {
    collected.clear();
    while (HasInput()) {
        const size_t found = std::min(line.find(delimiter, position), line.size());
        collected.append(line, position, found - position);
        position = found + 1;
        if (found < line.size()) return collected;
    }
    if (!collected.empty()) RThrowInvalidContents("No ending delimiter found.");
    return collected;
}
