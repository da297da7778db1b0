#pragma once

#include <cstddef>
#include <string>
#include <string_view>

#include "foundation/texts/RString.h"

class RStreamTextReader;

// Where a mark-up parser stands in its input, and the few ways in which it reads on. The input is one text,
// or a stream, which is read line by line; a line's end counts as a blank.
// A view that an operation gives is good until the next one.
class RXMLParseState {
public:
    explicit RXMLParseState(const RString& text) : line(text.ToWide()) {}
    explicit RXMLParseState(RStreamTextReader& textReader) : reader(&textReader) {}

    bool IsAtEnd() const noexcept { return end; }  // known once something tried to read on

    // Skips blanks. A special character (<>"/!=) is read; before an ordinary one, and at the end, this is 0.
    char16_t NextSpecial();
    char16_t NextNonBlank();        // 0 at the end
    bool Skip(char16_t character);  // when it stands right here

    // A run of ordinary characters, or a special one, which stays unread. Empty at the end.
    std::u16string_view ReadToken();

    // Up to the delimiter, which is read too, or to the end. Every run of blanks becomes one space.
    std::u16string_view ReadText(char16_t delimiter);
    std::u16string_view ReadUntilText(std::u16string_view delimiter);  // must be there

    // Up to the delimiter, which must be there, blanks and all, but without line ends.
    std::u16string_view ReadUntil(char16_t delimiter);

    void SetEncoding(const RString& name);  // of all that follows

    // Whether ReadToken would give the text back, also after a way through a file: only such a text can be a
    // name.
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
