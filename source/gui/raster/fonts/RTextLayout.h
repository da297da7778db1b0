#pragma once

#include <vector>

#include "foundation/texts/RString.h"
#include "gui/RGeometry.h"

class RFont;
class RPaint;

// The alignment of a text in its rectangle. The default is left and top.
struct RTextFlags {
    enum : uint8_t {
        Center = 1,
        Right = 2,
        Justify = 3,  // all lines of a paragraph but the last one
        Bottom = 4,
        Middle = 8,       // vertically centred
        SingleLine = 16,  // only the text up to its first line feed, and never wrapped
        Dots = 32         // a single line that is too long ends with dots
    };
};

// Breaks a text into lines that fit into a rectangle: at blanks and line feeds, and within a word only if a
// line has no blank. It measures and draws the text:
//
//     const RTextLayout layout(font, text, area, RTextFlags::Center);
//     layout.GetSize();  // of the text, which may be larger than the area
//     layout.Draw({bitmap, color, RColorOp::Alphablend});
//
// The rectangle aligns the text but doesn't clip it. Only lines that begin below it are left out.
class RTextLayout {
public:
    struct Line {
        int32_t begin = 0;   // in the text
        int32_t length = 0;  // the characters to draw
        int32_t next = 0;    // the beginning of the next line, after the blank that ended this one
        double width = 0;
        int32_t gaps = 0;  // number of blanks between its words
        bool endsParagraph = false;
    };

    RTextLayout(RFont& textFont, const RString& newText, const RRect& newArea, uint8_t textFlags);

    const std::vector<Line>& GetLines() const noexcept { return lines; }
    RSize GetSize() const noexcept;
    void Draw(const RPaint& paint, RPoint shift = {}) const;

    // Measures the line that starts at `begin`. It is empty if not even one character fits into the width.
    static Line MeasureLine(RFont& font, const RString& text, int32_t begin, int32_t width);

    // Returns the size of the text if it isn't wrapped.
    static RSize Extent(RFont& font, const RString& text);
    // LongestWordWidth returns the narrowest width that breaks no word, except for words that would fill a
    // window. WidthForHeight returns the narrowest width in which the text is no higher than `height`.
    static int32_t LongestWordWidth(RFont& font, const RString& text);
    static int32_t WidthForHeight(RFont& font, const RString& text, int32_t height);

private:
    void Shorten();
    void DrawLine(const RPaint& paint, const Line& line, RPoint start) const;

    RFont& font;
    RString text;
    RRect area;
    uint8_t flags;
    std::vector<Line> lines;
};
