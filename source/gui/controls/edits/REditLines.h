#pragma once

#include <vector>

#include "foundation/texts/RString.h"

class RFont;

// The text of an REdit, broken into lines. Position n is before the character with index n. X coordinates are
// in pixels from the beginning of a line.
class REditLines {
public:
    struct Line {
        int32_t begin = 0;
        int32_t length = 0;  // without the line feed or blank that ended it

        int32_t End() const noexcept { return begin + length; }
    };

    static constexpr int32_t unlimited = INT32_MAX;
    // Breaks the text at line feeds, and where the next word doesn't fit. There is always at least one line.
    void Break(RFont& font, const RString& newText, int32_t width);

    const RString& GetText() const noexcept { return text; }
    int32_t GetCount() const noexcept { return static_cast<int32_t>(lines.size()); }
    const Line& operator[](int32_t index) const { return lines[static_cast<size_t>(index)]; }
    int32_t GetWidth() const noexcept { return widest; }

    // If a word is broken, the position between its parts belongs to the upper line.
    int32_t FindLine(int32_t position) const;
    int32_t GetX(RFont& font, const Line& line, int32_t position) const;
    int32_t GetPosition(RFont& font, const Line& line, int32_t x) const;  // the last one up to `x`

private:
    RString text;
    std::vector<Line> lines{{}};
    int32_t widest = 0;
};
