#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "foundation/texts/RString.h"

class RStreamTextReader;

// The input of a mark-up parser and the position in it, with functions that read on from there. The input is
// a text, or a stream that is read line by line. The end of a line counts as a blank.
// A returned view is valid until the next call.
class RXMLParseState {
public:
    explicit RXMLParseState(const RString& text) : line(text.ToWide()) {}
    explicit RXMLParseState(RStreamTextReader& textReader) : reader(&textReader) {}

    bool IsAtEnd() const noexcept { return end; }  // true only after an attempt to read beyond the end

    // Skips blanks. Reads and returns the next character if it is special (<>"/!=), otherwise returns 0.
    char16_t NextSpecial();
    char16_t NextNonBlank();  // 0 at the end

    // Reads a run of ordinary characters. If the next character is special, returns it without reading past
    // it. Returns an empty text at the end.
    std::u16string_view ReadToken();

    // Returns the text up to the delimiter or the end, and skips the delimiter. Runs
    // of blanks become a space.
    std::u16string_view ReadText(char16_t delimiter);
    std::u16string_view ReadUntilText(std::u16string_view delimiter);  // throws if there is no delimiter

    // Returns the text up to the delimiter, which must exist, with blanks but without
    // line ends. Skips it, too.
    std::u16string_view ReadUntil(char16_t delimiter);

    void SetEncoding(const RString& name);  // from the next line on

    // Returns whether ReadToken would return the same text after it has been saved to a file.
    // Only such texts can be names.
    static bool IsToken(std::u16string_view text) noexcept;

private:
    bool HasInput() { return position < line.size() || NextLine(); }
    bool NextLine();
    bool SkipBlanks();
    std::u16string_view ReadWord(char16_t stop);

    RStreamTextReader* reader = nullptr;
    std::u16string line;
    size_t position = 0;
    bool end = false;
    std::u16string collected;
};
